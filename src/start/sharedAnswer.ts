import { forgetAtSignIn } from '@/api'

/** Shares one request among all callers while it is on its way. For the next user it is sent again. */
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
