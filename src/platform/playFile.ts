/** Plays a sound file. `ended` fails where it can't be played; after `stop` it never comes. */
export function playFile(path: string) {
  const audio = new Audio(path)
  const ended = new Promise<void>((resolve, reject) => {
    audio.onended = () => resolve()
    audio.onerror = () => reject(new Error(`无法播放 ${path}`))
    // Browsers refuse until somebody has touched the page.
    audio.play().catch(reject)
  })
  return {
    ended,
    stop() {
      audio.onended = audio.onerror = null
      audio.pause()
      audio.removeAttribute('src')
    },
  }
}
