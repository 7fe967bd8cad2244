import type { BrowserContextOptions, ElementHandle, Page, Request, Route } from 'playwright-core'
import { openDevice, signIn, typeCode } from '../journeys/shop'
import type { Dice } from './dice'
import { watchPage } from './watchPage'

/** What a step needs isn't on the screen now: another one is taken. */
export class NotNow extends Error {}
/** A part of a step that may be missing. */
export const ifPossible = <T>(deed: Promise<T>) =>
  deed.catch((error: unknown) => {
    if (!(error instanceof NotNow)) throw error
    return undefined
  })
/** A rule that is broken, in words. */
export class Broken extends Error {}

type Name = string | RegExp
const isDeed = (url: URL) =>
  /\/api\/services\/app\/|\/memberSystem/.test(url.pathname) &&
  !/\/(Get|Query|Quest|Find|Search|Select|Check|App|List|Page)\w*$/i.test(url.pathname)

/** What may happen to a request. */
const mishaps = {
  'the request is lost': (route: Route) => route.abort('connectionfailed'),
  'the answer is lost': async (route: Route) => {
    await route.fetch()
    await route.abort('connectionfailed')
  },
  'the page is loaded anew before the answer': async (route: Route, { page }: Person) => {
    await route.fetch()
    await page.reload()
  },
  'the answer comes late': (route: Route, who: Person) => who.hearLater(route),
}
export type Mishap = keyof typeof mishaps
export const allMishaps = Object.keys(mishaps) as Mishap[]

/** Somebody at a device of his own. What he does is told in `deeds`. */
export class Person {
  dice!: Dice
  deeds: string[] = []
  /** All codes, until somebody takes note of them. */
  scanned: string[] = []
  /** Pieces that were scanned and have just gone to their bill. */
  handedIn = 0
  private faults: string[] = []
  /** What the page has asked for and hasn't got yet, its own code too. */
  private requests = new Set<Request>()

  private constructor(
    readonly name: string,
    readonly page: Page,
  ) {
    page.on('pageerror', (error) => this.faults.push(`page error: ${error.message}`))
    page.on('request', (request) => this.requests.add(request))
    for (const end of ['requestfinished', 'requestfailed'] as const)
      page.on(end as 'requestfinished', (request) => this.requests.delete(request))
    page.on('response', (reply) => {
      if (reply.status() === 500) this.faults.push(`${reply.status()} from ${new URL(reply.url()).pathname}`)
    })
  }

  /** Signs in on a screen high enough for whole bills. */
  static async arrive(address: string, account: string, kind: BrowserContextOptions, name = account) {
    const page = await openDevice({ ...kind, viewport: { width: kind.viewport!.width, height: 1600 } })
    page.setDefaultTimeout(60_000)
    await page.context().addInitScript(watchPage)
    await signIn(page, address, account, { remembered: true })
    return new Person(name, page)
  }

  say = (deed: string) => void this.deeds.push(deed)

  /** What can be reached now: over it lies neither a sheet nor a question. One of several is chosen by the dice. */
  private async reach(css: string, name?: Name) {
    const found = await this.page.evaluateHandle(
      ({ css, text, pattern, dice }) => {
        const isSeen = (element: Element) => element.checkVisibility({ visibilityProperty: true })
        const masks = [...document.querySelectorAll('.dialog-mask, .sheet-mask')].filter(isSeen)
        const top = masks.findLast((mask) => mask.matches('.dialog-mask')) ?? masks.at(-1) ?? document
        const nameOf = window.nameOf!
        const all = [...top.querySelectorAll<HTMLElement>(css)].filter(
          (element) =>
            isSeen(element) &&
            !(element as HTMLButtonElement).disabled &&
            !element.closest('[inert]') &&
            (text === undefined || nameOf(element) === text) &&
            (!pattern || new RegExp(pattern).test(nameOf(element))),
        )
        const chosen = all[Math.floor(dice * all.length)]
        if (!chosen) return null
        chosen.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' })
        const { left, top: y, width, height } = chosen.getBoundingClientRect()
        const hit = document.elementFromPoint(left + width / 2, y + height / 2)
        return hit && (chosen.contains(hit) || hit.contains(chosen)) ? chosen : null
      },
      {
        css,
        text: typeof name === 'string' ? name : undefined,
        pattern: name instanceof RegExp ? name.source : undefined,
        dice: this.dice.throw(),
      },
    )
    const element = found.asElement() as ElementHandle<HTMLElement> | null
    if (!element) throw new NotNow(String(name ?? css))
    return element
  }

  /** Taps a button by what it says, or by its place on the page. */
  async tap(name: Name | undefined, css = 'button, [role=button], [role=checkbox], [role=radio], [role=tab]') {
    const button = await this.reach(css, name)
    const said = await button.evaluate((element) => window.nameOf!(element).slice(0, 40))
    try {
      await button.click({ timeout: 5000 })
    } catch {
      // It has gone, or something lies over it.
      throw new NotNow(said)
    }
    this.say(`[${said}]`)
    await this.calm()
    return said
  }

  async type(text: string | number, css = 'input, textarea') {
    const field = await this.reach(css)
    await field.fill(String(text), { timeout: 5000 }).catch(() => Promise.reject(new NotNow(css)))
    this.say(`"${text}"`)
    await this.calm()
  }

  /** Types an amount on the keys of the page, and confirms it. */
  async key(amount: string) {
    for (const digit of amount)
      await (await this.reach('.van-key', new RegExp(`^${digit === '.' ? '\\.' : digit}$`))).click()
    this.say(`"${amount}"`)
    await this.tap('确定', '.number-pad [role=button], .number-pad button')
  }

  /** Signs. */
  async draw(css: string) {
    const { x, y } = (await (await this.reach(css)).boundingBox())!
    await this.page.mouse.move(x + 40, y + 40)
    await this.page.mouse.down()
    await this.page.mouse.move(x + 160, y + 90, { steps: 4 })
    await this.page.mouse.up()
  }

  async scan(...codes: string[]) {
    for (const code of codes) {
      this.say(`▥ ${code}`)
      this.scanned.push(code)
      await typeCode(this.page, code)
      await this.calm()
    }
  }

  async open(address: string) {
    this.say(address.split('/').at(-1)!)
    await this.page.evaluate((hash) => void (location.hash = hash), `/${address}`)
    await this.calm()
  }

  /** The page once more, as after a swipe down. */
  async reload() {
    await this.page.reload()
    this.requests.clear()
    await this.calm()
  }

  /** The next deed that goes out meets this. */
  async meet(mishap: Mishap) {
    await this.page.route(
      isDeed,
      async (route) => {
        const name = new URL(route.request().url()).pathname.split('/').slice(-2).join('/')
        this.say(`(${mishap}: ${name})`)
        await mishaps[mishap](route, this).catch(() => {})
      },
      { times: 1 },
    )
  }

  /** Lets an answer through that is late. */
  hear?: () => void
  /** It is done, and the person goes on without the answer, unless the page makes everybody wait. */
  async hearLater(route: Route) {
    const response = await route.fetch()
    const heard = new Promise<void>((resolve) => (this.hear = resolve))
    this.requests.delete(route.request())
    await heard
    this.hear = undefined
    this.requests.add(route.request())
    // The page that has asked may be gone.
    await route.fulfill({ response }).catch(() => this.requests.delete(route.request()))
  }

  sees = (css: string) => this.page.locator(css).filter({ visible: true }).first().isVisible()
  /** The words of each of these on the screen. */
  read = (css: string) => this.page.locator(css).filter({ visible: true }).allInnerTexts()
  /** Where the person is. */
  place = () => new URL(this.page.url()).hash.slice(2).split('?')[0]

  /** Waits until the page has nothing more to do, however fast or slow the machine is. */
  async calm() {
    const end = Date.now() + 45_000
    for (let quiet = 0; quiet < 2;) {
      const left = await this.page
        .evaluate(() => new Promise<string>((resolve) => requestAnimationFrame(() => resolve(window.workLeft!()))))
        .catch(() => 'another page')
      if (left) this.hear?.()
      const [request] = this.requests
      const busy = left || request?.url()
      quiet = busy ? 0 : quiet + 1
      if (Date.now() > end) throw new Broken(`endless waiting: ${busy}`)
    }
    const [fault] = this.faults.splice(0)
    if (fault) throw new Broken(fault)
  }
}
