import { kept } from '@/store'

/** Whoever asks while an answer is on its way gets the same one. The next user of the device asks anew. */
export function sharedAnswer<T, A extends unknown[]>(ask: (...how: A) => Promise<T>) {
  let underWay: { userId?: number; answer: Promise<T> } | undefined
  return (...how: A) => {
    const userId = kept.userId.get()
    if (underWay && underWay.userId === userId) return underWay.answer
    const answer = ask(...how).finally(() => {
      if (underWay?.answer === answer) underWay = undefined
    })
    underWay = { userId, answer }
    return answer
  }
}
