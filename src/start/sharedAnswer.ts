import { forgetAtSignIn } from '@/api'

/** Whoever asks while an answer is on its way gets the same one. The next user of the device asks anew. */
export function sharedAnswer<T, A extends unknown[]>(ask: (...how: A) => Promise<T>) {
  let underWay: Promise<T> | undefined
  forgetAtSignIn({ clear: () => (underWay = undefined) })
  return (...how: A) => {
    if (underWay) return underWay
    const answer = ask(...how).finally(() => {
      if (underWay === answer) underWay = undefined
    })
    return (underWay = answer)
  }
}
