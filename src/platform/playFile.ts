/** Plays a sound file. `ended` rejects when it can't be played, and never settles after `stop`. */
export function playFile(path: string) {
  const audio = new Audio(path)
  const ended = new Promise<void>((resolve, reject) => {
    audio.onended = () => resolve()
    audio.onerror = () => reject(new Error(`无法播放 ${path}`))
    // Browsers refuse to play sounds until the user has touched the page.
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
