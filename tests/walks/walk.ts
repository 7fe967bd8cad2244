import type { World } from '../../server/sandbox/world'
import { look, startServer } from '../journeys/shop'
import { moveClock } from '../support/moveClock.mjs'
import { Dice } from './dice'
import { NotNow } from './hands'
import { allMishaps, Broken, isQuestion, isWrite, Person } from './person'

/** One thing that somebody does. If something that it needs isn't there now, it ends without harm. */
export type Step<Who extends Person = Person> = (who: Who) => Promise<unknown>

export interface Walk {
  /** Prepares the people and their steps. */
  begin: (house: { address: string; world: World }) => Promise<{
    people: Person[]
    steps: Record<string, Step>
    /** Checks after each step whether all rules hold, and returns those that don't. */
    faults: (who: Person) => Promise<string[]> | string[]
  }>
}

const shares = new WeakMap<Step, number>()
const share = (of: number) => (step: Step) => {
  shares.set(step, of)
  return step
}
/** Steps that are taken less often than the others, and those that lead on. */
export const seldom = share(0.2)
export const often = share(4)
/** The steps that a walk is about. */
export const mostly = share(12)

/** What anybody may do anywhere. */
const everywhere: Record<string, Step> = {
  'answers what is asked': async (who) => {
    const [asked = ''] = await who.read('.dialog-mask p')
    if (asked) who.say(`"${asked.slice(0, 60)}"`)
    await who.tap(undefined, '.dialog-mask button')
  },
  'closes what is open': (who) => who.tap('关闭'),
  'chooses in a sheet': seldom((who) => who.tap(undefined, '.sheet .btn')),
  'goes back': share(0.4)((who) => who.tap('返回')),
  'tries again': (who) => who.tap(/^(重试|再查一次|重新提交|已经保存|重新加载)$/),
}

/** The page was reloaded, or its device lost power, while the walk was reading it. */
const isGone = (error: unknown) =>
  /context was destroyed|because of a navigation|has been closed|crashed|was detached/.test(String(error))

/** The steps in the order in which they are tried. */
const shuffled = (steps: [string, Step][], dice: Dice) =>
  steps
    .map((step) => ({ step, at: -Math.log(1 - dice.throw()) / (shares.get(step[1]) ?? 1) }))
    .sort((one, other) => one.at - other.at)
    .map(({ step: [name] }) => name)

/** One step of a walk, by which it can be taken again. */
export interface Taken {
  step: number
  name: string
}
export interface End {
  taken: Taken[]
  /** The first rule that broke. */
  broken?: string
}

/** What happens between two steps, each as often as the others. */
const events: Record<string, (who: Person, step: number, dice: Dice) => Promise<void>> = {
  'reloads the page': (who) => who.restart(),
  'switches the device on again': (who) => who.restart({ isOut: true }),
  'has no network': (who, step, dice) => who.goOffline(step + dice.number(1, 8)),
}
const [eventShare, mishapShare] = [0.012, 0.04]

interface Way {
  say: (line: string) => void
  /** The number of steps to take, or exactly these steps, as far as they are possible. */
  steps: number | Taken[]
}

/** Walks until a rule breaks, or to its end. The same seed takes the same steps. */
export async function walk({ begin }: Walk, seed: number, { steps: wanted, say }: Way): Promise<End> {
  // Odd seeds use another chain than the demo's.
  const chain = seed % 2 ? String(seed) : ''
  const house = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), tokenSeconds: 1_000_000, chain } })
  if (house.sandbox.chain) say(`     in a chain with ${house.sandbox.chain}`)
  const { people, steps, faults } = await begin({ address: house.address, world: house.sandbox.world })
  for (const who of people) await who.device.takeTime()
  const all = { ...everywhere, ...steps }
  /** Takes the first of these that is possible now. */
  async function takeOne(who: Person, step: number, names: string[], tries: number): Promise<string | undefined> {
    for (const name of names) {
      who.dice = new Dice(seed, step, name)
      try {
        await all[name](who)
        return name
      } catch (error) {
        if (!(error instanceof NotNow) && !isGone(error)) throw Object.assign(error as Error, { step: name })
        // If the device loses power, the button disappears before it is tapped.
        if (isGone(error) || who.device.back) await who.calm()
        // A step that was begun counts: people stop half-way, too.
        if (who.done.length) return name
      }
    }
    if (!tries) return undefined
    // The device may do something by itself.
    await who.calm()
    return takeOne(who, step, names, tries - 1)
  }
  const plan: { step: number; name?: string }[] =
    typeof wanted === 'number' ? Array.from({ length: wanted }, (_, at) => ({ step: at + 1 })) : wanted
  const taken: Taken[] = []
  /** The person who goes on without an answer. */
  let waits: Person | undefined
  let last = ''
  try {
    for (const { step, name } of plan) {
      const dice = new Dice(seed, step)
      const chosen = dice.pick(people)
      const who = waits ?? chosen
      const chance = dice.throw()
      const event = Object.keys(events)[Math.floor(chance / eventShare)] as string | undefined
      const tell = (done: string) => {
        taken.push({ step, name: done })
        const by = people.length > 1 ? `${who.name} ` : ''
        say(`${String(step).padStart(4)} ${by}${done}  ${who.done.splice(0).join(' ')}`)
      }
      await who.findNetwork(step)
      if (event) {
        await events[event](who, step, dice)
        tell(event)
      } else {
        const meets = who.offlineUntil ? undefined : allMishaps[Math.floor((1 - chance) / mishapShare)]
        if (meets) await who.meet(meets, dice.chance(0.5) ? isWrite : isQuestion)
        try {
          // A person who sees nothing happen taps again, or goes on with the next piece.
          const atOnce = waits && last in all ? [dice.pick([last, 'scans'])].filter((next) => next in all) : []
          const names = name ? [name] : [...atOnce, ...shuffled(Object.entries(all), dice)]
          const done = await takeOne(who, step, names, name ? 0 : 20)
          if (done) tell((last = done))
          else if (who.offlineUntil) await who.findNetwork()
          else if (!name) throw new Broken(`no way on for ${who.name}`)
        } catch (error) {
          tell((error as { step?: string }).step ?? '')
          throw error
        }
        if (meets) await who.getOver()
      }
      // Until the answer is here, the page can't know what was done. One more step is taken without it.
      who.wentOn = !!waits
      waits = who.releaseAnswer && !waits ? who : undefined
      if (waits) continue
      if (who.releaseAnswer) {
        who.releaseAnswer()
        await who.calm()
      }
      const [broken] = await faults(who)
      if (broken) throw new Broken(broken)
    }
    return { taken }
  } catch (error) {
    if (!(error instanceof Broken)) throw error
    for (const { page, name } of people) await look(page, `walk ${seed} ${name}`).catch(() => {})
    return { taken, broken: error.message }
  } finally {
    for (const { page } of people) await page.context().close()
    house.stop()
  }
}

/** Time passes, for the sandbox and on every screen. */
export async function pass(people: Person[], hours: number) {
  const by = hours * 3_600_000
  moveClock(by)
  for (const { page } of people) {
    await page.context().addInitScript(moveClock, by)
    await page.evaluate(moveClock, by)
  }
}
