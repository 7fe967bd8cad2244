import { forgetAtSignIn } from '@/api'

/** Shares one request among all callers while it is on its way. For the next user it is sent again. */
export function sharedAnswer<T, A extends unknown[]>(ask: (...args: A) => Promise<T>) {
  let pendingAnswer: Promise<T> | undefined
  forgetAtSignIn({ clear: () => (pendingAnswer = undefined) })
  return (...args: A) => {
    if (pendingAnswer) return pendingAnswer
    const answer = ask(...args).finally(() => {
      if (pendingAnswer === answer) pendingAnswer = undefined
    })
    return (pendingAnswer = answer)
  }
}
