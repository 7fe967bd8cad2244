import type { BrowserContextOptions, ElementHandle, Page, Request, Response, Route } from 'playwright-core'
import { typeCode } from '../journeys/shop'
import { Device } from './device'
import { Dice } from './dice'
import { NotNow, type Hands, type Name } from './hands'

/** A rule that is broken, in words. */
export class Broken extends Error {}

const isCall = (url: URL) => /\/api\/services\/app\/|\/memberSystem/.test(url.pathname)
/** Whether a request changes something, and doesn't only ask. */
export const isWrite = (url: URL) =>
  isCall(url) && !/\/(App)?(Get|Query|Quest|Find|Search|Select|Check|List|Pag|\w*Paging$)\w*$/i.test(url.pathname)

export const isQuestion = (url: URL) => isCall(url) && !isWrite(url)

/** How long (ms) somebody looks at the screen after each touch: by then the app has done what it does in a quiet second. */
const aMoment = 1500

/** What may happen to a request. */
const mishaps = {
  'the request is lost': (route: Route) => route.abort('connectionfailed'),
  'the answer is lost': async (route: Route) => {
    await route.fetch()
    await route.abort('connectionfailed')
  },
  'the page is loaded anew before the answer': async (route: Route, { page }: Person) => {
    await route.fetch()
    // The reload never ends if the app goes back a page at the same moment, for example because a sheet closes.
    await page.reload({ timeout: 10_000 }).catch(() => page.reload())
  },
  'the device goes out before the answer': async (route: Route, who: Person) => {
    await route.fetch()
    await who.device.goOut()
  },
  'the answer comes late': (route: Route, who: Person) => who.delayAnswer(route),
  // A service restarts, or all shops open at once. The request hasn't got past the gateway.
  'a gateway turns it away': (route: Route, { dice }: Person) => route.fulfill({ status: dice.pick([404, 429]) }),
}
export type Mishap = keyof typeof mishaps
export const allMishaps = Object.keys(mishaps) as Mishap[]

/** Somebody at a device. `done` says what this person does in a step. */
export class Person implements Hands {
  dice = new Dice(0, 0)
  done: string[] = []
  /** The texts of the tapped buttons, until a rule takes note of them. */
  tapped: string[] = []
  /** All scanned codes, until a rule takes note of them. */
  scanned: string[] = []
  /** The number of scanned pieces that were just added to their bill. */
  handedIn = 0
  /** How many lines of a bill the last step was about. */
  changedLines?: number
  private faults: string[] = []
  /** The page's open requests, also those for its own code. */
  private requests = new Set<Request>()

  /** How often the device lost power or was reloaded between two steps. */
  restarts = 0
  /** How often the page was loaded, also within a step. */
  loads = 0
  /** The step of the walk at which the network is back; 0 while it is there. */
  offlineUntil = 0
  /** Called with each request of the page. */
  onRequest?: (request: Request) => void
  readonly device: Device

  private constructor(
    readonly name: string,
    ...device: [address: string, account: string, kind: BrowserContextOptions]
  ) {
    this.device = new Device(...device, (page) => this.watch(page))
  }

  get page() {
    return this.device.page
  }

  private watch(page: Page) {
    this.requests.clear()
    page.on('domcontentloaded', () => this.loads++)
    page.on('pageerror', (error) => this.faults.push(`page error: ${error.message}`))
    page.on('request', (request) => {
      this.requests.add(request)
      this.onRequest?.(request)
    })
    for (const end of ['requestfinished', 'requestfailed'] as const)
      page.on(end as 'requestfinished', (request) => {
        this.requests.delete(request)
        // The page has cancelled the request, and nobody waits for its answer any more.
        if (request === this.late) this.releaseAnswer?.()
      })
    page.on('response', (reply) => {
      if (reply.status() === 500) this.faults.push(`${reply.status()} from ${new URL(reply.url()).pathname}`)
      if (reply.status() === 400) void this.readRefusal(reply)
    })
  }

  /** Users aren't offered what they may not do. */
  private async readRefusal(reply: Response) {
    const words = await reply.text().catch(() => '')
    const [refusal] = /您没有(新增|修改|删除|删除明细|送审|反送审|审核|反审核|流转)权限/.exec(words) ?? []
    if (refusal) this.faults.push(`offered, and refused: ${refusal} (${new URL(reply.url()).pathname})`)
  }

  /** Signs in on a screen high enough for whole bills. */
  static async arrive(address: string, account: string, kind: BrowserContextOptions, { name = account } = {}) {
    const high = { ...kind, viewport: { width: kind.viewport!.width, height: 1600 } }
    const who = new Person(name, address, account, high)
    await who.device.switchOn()
    return who
  }

  say = (action: string) => void this.done.push(action)

  /** An element that can be reached now, with neither a sheet nor a question over it. The dice choose one of several. */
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

  /** Taps a button by its text, or by its place on the page. */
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
    this.tapped.push(said)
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

  async show(code: string) {
    await this.scan(code)
    this.scanned.pop()
  }

  async open(address: string) {
    this.say(address.split('/').at(-1)!)
    await this.page.evaluate((hash) => void (location.hash = hash), `/${address}`)
    await this.calm()
  }

  /** Reloads the page, as after a swipe down, or restarts the device, as after its battery was empty. */
  async restart({ isOut = false } = {}) {
    this.restarts++
    this.device.askedWho = false
    // Without a network nobody could load the app.
    await this.findNetwork()
    if (isOut) await this.device.goOut()
    else await this.page.reload()
    this.releaseAnswer?.()
    this.requests.clear()
    await this.calm()
  }

  async goOffline(until: number) {
    this.offlineUntil = until
    await this.page.context().setOffline(true)
  }
  async findNetwork(step = Infinity) {
    if (!this.offlineUntil || step < this.offlineUntil) return
    this.offlineUntil = 0
    await this.page.context().setOffline(false)
  }

  /** Lets this mishap happen to the next request that changes something, or that `which` selects. */
  async meet(mishap: Mishap, which = isWrite) {
    await this.page.route(
      which,
      async (route) => {
        const name = new URL(route.request().url()).pathname.split('/').slice(-2).join('/')
        this.say(`(${mishap}: ${name})`)
        await mishaps[mishap](route, this).catch(() => {})
      },
      { times: 1 },
    )
  }

  /** Ends every mishap with its step, except for an answer that is late. */
  async getOver() {
    const { page } = this
    await page.unrouteAll({ behavior: this.releaseAnswer ? 'default' : 'wait' }).catch(() => {})
    // The device may have lost power or reloaded at the end of the step.
    if (!this.releaseAnswer) await this.calm()
  }

  /** Lets an answer through that is late. */
  releaseAnswer?: () => void
  private late?: Request
  /** The last step was taken without the answer to the one before, whose outcome nobody has seen. */
  wentOn = false
  /** The request is carried out, but the person goes on without its answer, unless the page makes everybody wait. */
  async delayAnswer(route: Route) {
    const response = await route.fetch()
    // One late answer at a time is enough.
    if (this.releaseAnswer) return route.fulfill({ response })
    const heard = new Promise<void>((resolve) => (this.releaseAnswer = resolve))
    this.requests.delete(route.request())
    this.late = route.request()
    await heard
    this.releaseAnswer = this.late = undefined
    // The page has cancelled the request.
    if (route.request().failure()) return
    this.requests.add(route.request())
    // Where the page has given up or is gone, no event tells that this request has ended.
    await route.fulfill({ response }).catch(() => {})
    this.requests.delete(route.request())
  }

  sees = (css: string) => this.page.locator(css).filter({ visible: true }).first().isVisible()
  /** The texts of all elements on the screen that match. */
  read = (css: string) => this.page.locator(css).filter({ visible: true }).allInnerTexts()
  /** Where the person is. */
  place = () => new URL(this.page.url()).hash.slice(2).split('?')[0]

  /** Lets time pass, for as long as the page has nothing to do. Returns how much. */
  private letPass = (most: number) =>
    this.page.evaluate(([time, late]) => window.letPass!(time, late), [most, this.releaseAnswer ? 1 : 0]).catch(() => 0)

  /** Waits until the page has finished its work, and is still idle when asked several times. */
  private async settle(until: number, times: number) {
    for (let quiet = 0; quiet < times;) {
      await this.device.back
      const { left, mask } = await this.page
        .evaluate(
          (late) =>
            new Promise<{ left: string; mask?: string }>((resolve) =>
              requestAnimationFrame(() => resolve({ left: window.workLeft!(late), mask: window.waitingText!() })),
            ),
          this.releaseAnswer ? 1 : 0,
        )
        .catch(() => ({ left: 'another page', mask: undefined }))
      if (mask) this.releaseAnswer?.()
      const [request] = this.requests
      const busy = left || request?.url()
      if (mask && !busy) await this.letPass(aMoment)
      quiet = busy || mask ? 0 : quiet + 1
      if (performance.now() > until) throw new Broken(`endless waiting: ${busy || mask}`)
    }
  }

  /** Waits for a moment, until the page has nothing more to do, however fast or slow the machine is. */
  async calm() {
    // The walk moves the clock.
    const until = performance.now() + 120_000
    await this.settle(until, 1)
    for (let time = aMoment; time > 0;) {
      time -= await this.letPass(time)
      await this.settle(until, time > 0 ? 1 : 2)
    }
    const [fault] = this.faults.splice(0)
    if (fault) throw new Broken(fault)
  }
}
