import { walk, type End, type Taken, type Walk } from './walk'

/** What a rule says, whichever bills and amounts it names. */
const kindOf = (broken = '') => broken.replace(/[A-Z]*\d[\d.,]*/g, '#')

/** Leaves out steps for as long as the same rule breaks, first many at once, then one by one, and keeps each shorter walk. */
export async function shorten(kind: Walk, seed: number, end: End, minutes: number, keep: (shorter: End) => void) {
  const until = Date.now() + minutes * 60_000
  let shortest = end
  for (let size = Math.ceil(end.taken.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = 0; from < shortest.taken.length;) {
      if (Date.now() > until) return
      const steps: Taken[] = shortest.taken.toSpliced(from, size)
      const tried = await walk(kind, seed, { steps, say: () => {} })
      if (tried.broken && kindOf(tried.broken) === kindOf(end.broken)) keep((shortest = tried))
      else from += size
    }
  }
}
