// `npm run walk`: new seeds until it is stopped; `npm run walk till`: of one kind; `npm run walk till 7`: that one again;
// `npm run walk test`: the few that `npm test` takes.
import { closeBrowser } from '../journeys/shop'
import { count } from './count'
import { offers } from './offers'
import { stockroom } from './stockroom'
import { till } from './till'
import { transfer } from './transfer'
import { wholesale } from './wholesale'
import { walk, type Walk } from './walk'

// What the sandbox tells of itself stays out of it.
const quiet = () => {}
Object.assign(console, { log: quiet, warn: quiet })
const say = (line: string) => void process.stdout.write(`${line}\n`)

const walks: Record<string, Walk> = { till, offers, transfer, count, wholesale, stockroom }
const [kind, seed] = process.argv.slice(2)
if (kind && kind !== 'test' && !(kind in walks)) {
  console.error(`There is no walk "${kind}". There are: ${Object.keys(walks).join(', ')}`)
  process.exit(1)
}

/** Says the steps of a walk at once, or only when a rule broke. */
async function run(name: string, number: number, { steps = 150, aloud = false } = {}) {
  const lines: string[] = []
  const began = performance.now()
  const { broken, steps: taken } = await walk(walks[name], number, {
    steps,
    say: aloud ? say : (line) => lines.push(line),
  })
  if (broken) say([...lines, `     ✗ ${broken}`].join('\n'))
  say(
    `${broken ? '✗' : '✓'} npm run walk ${name} ${number}: ${taken} steps, ${((performance.now() - began) / 1000).toFixed(0)} s`,
  )
  return !broken
}

/** Of each kind, for `npm test`. */
const fixed = { till: 1, transfer: 2, count: 1, wholesale: 1 }
let held = true
if (kind === 'test') {
  for (const [name, number] of Object.entries(fixed)) held = (await run(name, number, { steps: 40 })) && held
} else if (seed) held = await run(kind, Number(seed), { aloud: true })
else {
  const first = Math.floor(Math.random() * 1e6)
  for (let number = first; ; number++) for (const name of kind ? [kind] : Object.keys(walks)) await run(name, number)
}
await closeBrowser()
process.exit(held ? 0 : 1)
