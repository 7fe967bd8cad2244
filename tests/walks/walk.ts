import type { World } from '../../server/sandbox/world'
import { look, startServer } from '../journeys/shop'
import { moveClock } from '../support/moveClock.mjs'
import { Dice } from './dice'
import { Broken, NotNow, Person } from './person'

/** One thing that somebody does. Whatever it needs and isn't there now ends it without harm. */
export type Step<Who extends Person = Person> = (who: Who) => Promise<unknown>

export interface Walk {
  /** Puts people to their work. */
  begin: (house: { address: string; world: World }) => Promise<{
    people: Person[]
    steps: Record<string, Step>
    /** Looks after each step whether all rules hold, and says which one doesn't. */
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

/** The steps in the order in which they are tried. */
const shuffled = (steps: [string, Step][], dice: Dice) =>
  steps
    .map((step) => ({ step, at: -Math.log(1 - dice.throw()) / (shares.get(step[1]) ?? 1) }))
    .sort((one, other) => one.at - other.at)
    .map(({ step }) => step)

export interface End {
  steps: number
  /** The first rule that broke. */
  broken?: string
}

/** Walks until a rule breaks, or for so many steps. The same seed takes the same steps. */
export async function walk(
  { begin }: Walk,
  seed: number,
  { steps: most, say }: { steps: number; say: (line: string) => void },
): Promise<End> {
  const house = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), tokenSeconds: 1_000_000 } })
  const { people, steps, faults } = await begin({ address: house.address, world: house.sandbox.world })
  const all = Object.entries({ ...everywhere, ...steps })
  const tell = (step: number, who: Person, name: string) => {
    say(
      `${String(step).padStart(4)} ${people.length > 1 ? `${who.name} ` : ''}${name}  ${who.deeds.splice(0).join(' ')}`,
    )
  }
  /** Takes the first step that is possible now. */
  async function takeOne(who: Person, tries = 20): Promise<string> {
    for (const [name, take] of shuffled(all, who.dice)) {
      try {
        await take(who)
        return name
      } catch (error) {
        if (!(error instanceof NotNow)) throw Object.assign(error as Error, { step: name })
        // What had begun counts: people stop half-way, too.
        if (who.deeds.length) return `${name}, but stops`
      }
    }
    if (!tries) throw new Broken(`no way on for ${who.name}`)
    // The device may have begun something by itself.
    await who.page.waitForTimeout(250)
    await who.calm()
    return takeOne(who, tries - 1)
  }
  let step = 0
  try {
    while (step < most) {
      const dice = new Dice(seed, ++step)
      const who = dice.pick(people)
      who.dice = dice
      const mishap = dice.throw()
      if (mishap < 0.03) {
        await who.reload()
        tell(step, who, 'reloads the page')
      } else {
        if (mishap < 0.13) await who.lose(mishap < 0.08 ? 'request' : 'answer')
        try {
          tell(step, who, await takeOne(who))
        } catch (error) {
          tell(step, who, (error as { step?: string }).step ?? '')
          throw error
        }
        if (mishap < 0.13) await who.page.unrouteAll()
      }
      const [broken] = await faults(who)
      if (broken) throw new Broken(broken)
    }
    return { steps: step }
  } catch (error) {
    if (!(error instanceof Broken)) throw error
    for (const { page, name } of people) await look(page, `walk ${seed} ${name}`).catch(() => {})
    return { steps: step, broken: error.message }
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
