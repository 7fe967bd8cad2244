const lines = `<path d="${'tabler:photo'}" fill="none" stroke="#98a2b3" stroke-width="1" stroke-linecap="round" stroke-linejoin="round"/>`
const stand = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="-6 -6 36 36">${lines}</svg>`)}`

/** Shows the usual placeholder for pictures that can't be loaded, in place of the browser's broken image. */
export function replaceBrokenPictures() {
  const replace = ({ target }: Event) => {
    if (target instanceof HTMLImageElement && target.src !== stand) target.src = stand
  }
  // "error" events don't bubble, so this listens while they are captured.
  document.addEventListener('error', replace, { capture: true })
}
