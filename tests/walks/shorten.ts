import { fewest } from './fewest'
import { walk, type End, type Walk } from './walk'

/** The message of a broken rule, without the bills and amounts that it names. */
const kindOf = (broken = '') => broken.replace(/[A-Z]*\d[\d.,]*/g, '#')

/** Leaves out steps for as long as the same rule breaks, and keeps each shorter walk. */
export async function shorten(kind: Walk, seed: number, end: End, minutes: number, keep: (shorter: End) => void) {
  const until = Date.now() + minutes * 60_000
  await fewest(end.taken, async (steps) => {
    if (Date.now() > until) return undefined
    const tried = await walk(kind, seed, { steps, say: () => {} })
    if (!tried.broken || kindOf(tried.broken) !== kindOf(end.broken)) return undefined
    keep(tried)
    return tried.taken
  })
}
