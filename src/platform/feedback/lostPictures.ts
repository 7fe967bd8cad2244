const lines = `<path d="${'tabler:photo'}" fill="none" stroke="#98a2b3" stroke-width="1" stroke-linecap="round" stroke-linejoin="round"/>`
const stand = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="-6 -6 36 36">${lines}</svg>`)}`

/** A picture that doesn't come looks like one that isn't there, in place of the browser's torn sheet. */
export function replaceBrokenPictures() {
  const replace = ({ target }: Event) => {
    if (target instanceof HTMLImageElement && target.src !== stand) target.src = stand
  }
  // It doesn't bubble.
  document.addEventListener('error', replace, { capture: true })
}
