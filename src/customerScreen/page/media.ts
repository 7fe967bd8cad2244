import type { Media } from '../record'
import { element, webAddress } from './element'

/** The media of a list that are shown: the last film, together with the pictures in their order, each for `seconds`. */
export function chosenMedia(media: Media[]) {
  const shownMedia = media.filter(({ isShow }) => isShow)
  const pictures = shownMedia.filter(({ spaceTypeId }) => spaceTypeId === 1)
  return {
    film: shownMedia.filter(({ spaceTypeId }) => spaceTypeId === 2).pop()?.pathUrl,
    pictures: [...pictures].sort((one, other) => (one.seq ?? 0) - (other.seq ?? 0)).map(({ pathUrl }) => pathUrl),
    seconds: pictures[pictures.length - 1]?.slideshowSecond || 10,
  }
}

/** The media beside the cart, or on the whole screen. They continue while the cart changes. */
export function mediaBox() {
  const box = element('section', 'media')
  let shownJson = ''
  let timer: ReturnType<typeof setInterval> | undefined

  /** Pictures that change by themselves, with a dot for each. */
  function carousel(addresses: string[], seconds: number) {
    const [images, dots] = [element('div', 'pictures'), element('div', 'dots')]
    let currentIndex = -1
    const turn = () => {
      currentIndex = (currentIndex + 1) % Math.max(images.children.length, 1)
      for (const row of [images, dots])
        [...row.children].forEach((one, index) => one.classList.toggle('now', index === currentIndex))
    }
    for (const address of addresses) {
      const [image, dot] = [element('img'), element('i')]
      // A picture that can't be loaded is removed.
      image.onerror = () => {
        image.remove()
        dot.remove()
        currentIndex--
        turn()
      }
      image.src = address
      images.append(image)
      dots.append(dot)
    }
    turn()
    timer = setInterval(turn, seconds * 1000)
    return [images, dots]
  }

  function film(address: string) {
    const video = element('video')
    video.muted = video.autoplay = video.loop = video.playsInline = true
    video.src = address
    video.onerror = () => video.remove()
    return video
  }

  return {
    box,
    draw(media: Media[]) {
      const newJson = JSON.stringify(media)
      if (newJson === shownJson) return
      shownJson = newJson
      clearInterval(timer)
      const { film: address, pictures, seconds } = chosenMedia(media)
      const href = address && webAddress(address)
      const images = pictures.map(webAddress).filter((picture): picture is string => !!picture)
      box.replaceChildren(...(href ? [film(href)] : []), ...(images.length ? carousel(images, seconds) : []))
    },
  }
}
