import { computed, shallowReactive } from 'vue'

interface Work {
  text: string
  /** Lets the user go on while the work continues. */
  leave?: () => void
}
const works = shallowReactive<Work[]>([])
const lastWork = computed(() => works[works.length - 1])

/** The text on the mask; undefined while the user may work. */
export const loadingText = computed(() => lastWork.value?.text)
/** Closes the mask early, where that is possible. */
export const stopWaiting = computed(() => lastWork.value?.leave)

/** Covers the screen while `work` runs, and always uncovers it at the end. */
export async function withLoading<T>(text: string, work: () => Promise<T>): Promise<T> {
  return cover({ text }, work)
}

async function cover<T>(entry: Work, work: () => Promise<T>) {
  works.push(entry)
  try {
    return await work()
  } finally {
    works.splice(works.indexOf(entry), 1)
  }
}

/** For this time (ms) the mask can't be closed. */
const closableAfter = 5000

/** The user has stopped waiting. The work goes on, and its outcome isn't known yet. */
export class StoppedWaiting extends Error {}

/**
 * Like `withLoading`, for answers that may take minutes: after a few seconds the user can go back. Then this throws
 * `StoppedWaiting`, and the caller can still follow the promise that it passed.
 */
export function withLongLoading<T>(text: string, answer: Promise<T>): Promise<T> {
  const entry: Work = shallowReactive({ text })
  const stopSignal = new Promise<never>((_resolve, reject) => {
    const timer = setTimeout(() => (entry.leave = () => reject(new StoppedWaiting())), closableAfter)
    const end = () => clearTimeout(timer)
    answer.then(end, end)
  })
  return cover(entry, () => Promise.race([answer, stopSignal]))
}
