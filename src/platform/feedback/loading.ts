import { computed, shallowReactive } from 'vue'

interface Work {
  text: string
  /** Ends the waiting, and not the work. */
  leave?: () => void
}
const works = shallowReactive<Work[]>([])
const last = computed(() => works[works.length - 1])

/** What the mask says, or nothing while the user may work. */
export const loadingText = computed(() => last.value?.text)
/** The way back from the mask, where there is one. */
export const stopWaiting = computed(() => last.value?.leave)

/** Covers the screen while something must not be disturbed; uncovers it in every outcome. */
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

/** So long (ms) everybody waits. */
const usual = 5000

/** The user has stopped waiting. What he waited for goes on, and nobody knows its outcome yet. */
export class StoppedWaiting extends Error {}

/**
 * Covers the screen until an answer comes that may take minutes. After a few seconds the user can go back: then this throws
 * `StoppedWaiting`, and whoever asked hears of the answer by the promise he has given.
 */
export function withLongLoading<T>(text: string, answer: Promise<T>): Promise<T> {
  const entry: Work = shallowReactive({ text })
  const left = new Promise<never>((_resolve, reject) => {
    const timer = setTimeout(() => (entry.leave = () => reject(new StoppedWaiting())), usual)
    const end = () => clearTimeout(timer)
    answer.then(end, end)
  })
  return cover(entry, () => Promise.race([answer, left]))
}
