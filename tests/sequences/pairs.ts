import { expect, test } from 'vitest'
import { Dice } from '../walks/dice'
import { fewest } from '../walks/fewest'
import { NotNow } from '../walks/hands'
import type { Clerk } from './clerk'

/** The real time in ms, because the pages use a fake clock. */
const clock = () => Number(process.hrtime.bigint() / 1_000_000n)
const say = (line: string) => void process.stdout.write(`${line}\n`)

export type Way = (who: Clerk) => Promise<unknown>

/** One thing that a user wants to do. */
export interface Step {
  /** Steps that must be done before this one. They are included whenever this step is. */
  needs?: string[]
  /** Steps that are done before this one if both are included. */
  after?: string[]
  /** The ways to do it, the simplest one first. */
  ways: Record<string, Way>
}

/** A kind of work whose result doesn't depend on the order of its steps. */
export interface Job {
  begin: (chain: string) => Promise<Clerk>
  /** The possible steps, in a simple order. At most one of each group is included. */
  wishes: Record<string, Step>[]
  /** Steps that are always included. */
  sure?: string[]
  /** Actions that change nothing in the end. */
  detours: Record<string, Way>
  /** Answers open dialogs, and returns to the page where the next step begins. */
  goOn: Way
  /** The result of the work, in words. */
  result: (who: Clerk) => Promise<Result>
}
/** Amounts may differ by cents, since a discount on the whole order leaves the rest to its last line. `faults` must be empty. */
export type Result = Record<string, string | number>

/** A step and the way in which it is done; a detour has no `way`. */
interface Taken {
  name: string
  way?: string
}
interface Pair {
  chain: string[]
  order: Taken[]
}

const stepsOf = ({ wishes }: Job): Record<string, Step> => Object.assign({}, ...wishes)

/** Draws steps at random. The same seed draws the same ones, until a step changes. */
function draw(job: Job, seed: number): Pair {
  const dice = new Dice(seed, 0)
  const steps = stepsOf(job)
  const wanted = new Set<string>()
  const want = (name: string) => {
    steps[name].needs?.forEach(want)
    wanted.add(name)
  }
  job.sure?.forEach(want)
  for (const group of job.wishes) if (dice.chance(0.35)) want(dice.pick(Object.keys(group)))
  const order: Taken[] = []
  for (const left = new Set(wanted); left.size;) {
    const isReady = (name: string) =>
      ![...(steps[name].needs ?? []), ...(steps[name].after ?? [])].some((other) => left.has(other))
    const name = dice.pick([...left].filter(isReady))
    left.delete(name)
    order.push({ name, way: dice.pick(Object.keys(steps[name].ways)) })
  }
  for (let detours = dice.number(0, 3); detours; detours--)
    order.splice(dice.number(1, order.length), 0, { name: dice.pick(Object.keys(job.detours)) })
  // Odd seeds use another chain than the demo's.
  return { chain: seed % 2 ? [String(seed)] : [], order }
}

/** The same steps in the simple order, each done in the simplest way. */
const plainOrder = (job: Job, order: Taken[]): Taken[] =>
  Object.entries(stepsOf(job))
    .filter(([name]) => order.some((taken) => taken.name === name))
    .map(([name, { ways }]) => ({ name, way: Object.keys(ways)[0] }))

const inWords = (order: Taken[]) => order.map(({ name, way }) => (way ? `${name} (${way})` : name)).join(' → ')

/** Returns whether this was possible. Either way, the clerk then returns to where the next step begins. */
async function take(job: Job, who: Clerk, way: Way) {
  try {
    await way(who)
    return true
  } catch (error) {
    if (!(error instanceof NotNow)) throw error
    return false
  } finally {
    await job.goOn(who)
  }
}

/** If a step can't be done in the chosen way, tries the others. */
async function takeStep(job: Job, who: Clerk, { name, way }: Taken) {
  if (!way) return take(job, who, job.detours[name])
  const { [way]: first, ...others } = stepsOf(job)[name].ways
  for (const one of [first, ...Object.values(others)]) if (await take(job, who, one)) return true
  return false
}

/** Reports what was tapped in each step. */
type Tell = (line: string) => void

async function work(job: Job, { chain, order }: Pair, tell: Tell): Promise<Result> {
  const who = await job.begin(chain.join(', '))
  const told = (what: string) => tell(`  ${what}  ${who.done.splice(0).join(' ')}`)
  try {
    await job.goOn(who)
    told('begins')
    let left = order
    // Some steps are only possible after all the others.
    for (let round = 0; round < 3; round++) {
      const missed: Taken[] = []
      for (const taken of left) {
        const isDone = await takeStep(job, who, taken)
        told(inWords([taken]))
        if (!isDone && taken.way) missed.push(taken)
      }
      left = missed
    }
    const result = await job.result(who)
    told('ends')
    return { ...result, ...Object.fromEntries(left.map(({ name }) => [name, 'not possible'])) }
  } finally {
    await who.end()
  }
}

const isSame = (one?: string | number, other?: string | number) =>
  typeof one === 'number' && typeof other === 'number' ? Math.abs(one - other) < 0.035 : one === other

/** What differs between the plain order and the drawn one, in words. */
async function differences(job: Job, pair: Pair, tell: Tell = () => {}): Promise<string[]> {
  const plain = await work(job, { ...pair, order: plainOrder(job, pair.order) }, tell)
  const drawn = await work(job, pair, tell)
  return Object.keys({ ...plain, ...drawn })
    .filter((what) => !isSame(plain[what], drawn[what]) || (what === 'faults' && plain.faults))
    .map((what) => `${what}: ${plain[what] ?? 'nothing'} | ${drawn[what] ?? 'nothing'}`)
}

/** The same pair with fewer steps, and in a chain with fewer differences. */
async function shorten(job: Job, pair: Pair): Promise<Pair> {
  const steps = stepsOf(job)
  /** Whether each step still has the steps that it needs. */
  const isWhole = (order: Taken[]) =>
    [...(job.sure ?? []), ...order.flatMap(({ name }) => steps[name]?.needs ?? [])].every((needed) =>
      order.some(({ name }) => name === needed),
    )
  const differs = async (other: Pair) => isWhole(other.order) && (await differences(job, other)).length > 0
  const order = await fewest(pair.order, async (few) => ((await differs({ ...pair, order: few })) ? few : undefined))
  const who = await job.begin(pair.chain.join(', '))
  await who.end()
  const chain = await fewest(who.chain, async (few) => ((await differs({ chain: few, order })) ? few : undefined))
  return { chain, order }
}

/** What differs in a pair, and the fewest steps that lead there. */
async function faultOf(job: Job, seed: number, tell?: Tell): Promise<string | undefined> {
  const pair = draw(job, seed)
  if (!(await differences(job, pair, tell)).length) return undefined
  const { chain, order } = await shorten(job, pair)
  return [
    `Pair ${seed} ends in two ways${chain.length ? `, in a chain with ${chain.join(', ')}` : ''}:`,
    inWords(plainOrder(job, order)),
    inWords(order),
    ...(await differences(job, { chain, order }, tell)),
  ].join('\n  ')
}

/** Tests these pairs, only the one that `SEED` names, or new ones for `MINUTES` minutes. */
export function sameInAnyOrder(job: Job, seeds: number[]) {
  const { SEED, MINUTES = 0 } = process.env
  const minutes = Number(MINUTES)
  if (!minutes)
    test.each(SEED ? [Number(SEED)] : seeds)('pair %i', async (seed) => {
      expect(await faultOf(job, seed, SEED ? say : undefined)).toBe(undefined)
    })
  else
    test('new pairs', { timeout: (minutes + 20) * 60_000 }, async () => {
      const first = Math.floor(Math.random() * 1e6)
      const until = clock() + minutes * 60_000
      let faults = 0
      let seed = first
      for (; clock() < until; seed++) {
        const fault = await faultOf(job, seed).catch((error: Error) => `Pair ${seed}: ${error.stack}`)
        if (fault) say(fault)
        if (fault) faults++
      }
      say(`${seed - first} pairs, ${faults} of them end in two ways`)
      expect(faults).toBe(0)
    })
}
