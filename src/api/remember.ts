import { events } from '@/platform'

const ofChain = new Set<{ clear: () => void }>()

/** Clears caches when somebody signs in: the next user may belong to another chain. */
export const forgetAtSignIn = (...known: { clear: () => void }[]) => known.forEach((answers) => ofChain.add(answers))
events.on('TOKEN_UPDATED', ({ refresh }) => refresh || ofChain.forEach((answers) => answers.clear()))

/** Caches the answer for each key until somebody signs in; failed and empty answers are requested again. */
export function remember<K, A>(ask: (key: K) => Promise<A>) {
  const answers = new Map<string, Promise<A>>()
  forgetAtSignIn(answers)
  return (key: K) => {
    const name = JSON.stringify(key)
    const answer = answers.get(name) ?? ask(key)
    answers.set(name, answer)
    const forget = () => void (answers.get(name) === answer && answers.delete(name))
    answer.then((value) => value ?? forget(), forget)
    return answer
  }
}
