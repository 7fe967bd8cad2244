// `npm run walk`: new seeds until it is stopped; `npm run walk till`: only walks of this kind; `npm run walk till 7`: the
// walk with this seed again; `npm run walk till 7 short`: only the steps that still break its rule; `npm run walk test`: the
// few walks that `npm test` runs.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { closeBrowser } from '../journeys/shop'
import { benefits } from './benefits'
import { count } from './count'
import { offers } from './offers'
import { parcels } from './parcels'
import { shorten } from './shorten'
import { stockroom } from './stockroom'
import { till, tills } from './till'
import { transfer } from './transfer'
import { wholesale } from './wholesale'
import { walk, type End, type Taken, type Walk } from './walk'

// Keeps the sandbox's own messages out of the output.
const quiet = () => {}
Object.assign(console, { log: quiet, warn: quiet })
// Each device has a folder that is removed at the end.
process.setMaxListeners(0)
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => process.exit(1))
const say = (line: string) => void process.stdout.write(`${line}\n`)

const walks: Record<string, Walk> = { till, tills, offers, benefits, transfer, count, wholesale, stockroom, parcels }
const [kind, seed, short] = process.argv.slice(2)
if (kind && kind !== 'test' && !(kind in walks)) {
  console.error(`There is no walk "${kind}". There are: ${Object.keys(walks).join(', ')}`)
  process.exit(1)
}

const shortOf = (name: string, number: number) => `.cache/walks/${name} ${number}.json`

/** Prints the steps of a walk at once, or only when a rule broke. */
async function run(
  name: string,
  number: number,
  { steps = 150, aloud = false, minutes = 0 }: { steps?: number | Taken[]; aloud?: boolean; minutes?: number } = {},
) {
  const lines: string[] = []
  const began = performance.now()
  const end = await walk(walks[name], number, { steps, say: aloud ? say : (line) => lines.push(line) })
  const { broken, taken } = end
  if (broken) say([...lines, `     ✗ ${broken}`].join('\n'))
  say(
    `${broken ? '✗' : '✓'} npm run walk ${name} ${number}: ${taken.length} steps, ${((performance.now() - began) / 1000).toFixed(0)} s`,
  )
  if (broken && minutes) {
    mkdirSync('.cache/walks', { recursive: true })
    let few = taken
    const keep = (shorter: End) => {
      few = shorter.taken
      writeFileSync(shortOf(name, number), JSON.stringify(few))
    }
    keep(end)
    await shorten(walks[name], number, end, minutes, keep)
    say(`  These ${few.length} steps are enough: npm run walk ${name} ${number} short`)
    say(few.map(({ step, name: done }) => `${String(step).padStart(4)} ${done}`).join('\n'))
  }
  return !broken
}

/**
 * The seeds of each kind for `npm test`. On a busy machine a walk mostly waits, so several run at once. Those at a till move
 * the clock of all.
 */
const fixed = [{ till: 1 }, { offers: 1, benefits: 2, transfer: 2, count: 1, wholesale: 1 }]
let held = true
if (kind === 'test') {
  for (const together of fixed) {
    const ends = await Promise.all(Object.entries(together).map(([name, number]) => run(name, number, { steps: 25 })))
    held = held && ends.every(Boolean)
  }
} else if (short) {
  const steps = JSON.parse(readFileSync(shortOf(kind, Number(seed)), 'utf8')) as Taken[]
  held = await run(kind, Number(seed), { steps, aloud: true })
} else if (seed) held = await run(kind, Number(seed), { aloud: true, minutes: 10 })
else {
  const first = Math.floor(Math.random() * 1e6)
  for (let number = first; ; number++)
    for (const name of kind ? [kind] : Object.keys(walks)) await run(name, number, { minutes: 10 })
}
await closeBrowser()
process.exit(held ? 0 : 1)
