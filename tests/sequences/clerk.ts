import { vi } from 'vitest'
import { createServer } from '../../server/app'
import { servers, signIn } from '../../server/sandbox/testing'
import { receive } from '@/scan'
import type { UserInfo } from '@/store'
import { openPage, visible } from '#test/openPage'
import { storage } from '#test/storage'
import { Dice } from '../walks/dice'
import { ifPossible, nameOf, NotNow, type Hands, type Name } from '../walks/hands'

const toFake = ['setTimeout', 'setInterval', 'requestAnimationFrame', 'performance', 'Date'] as const
const toClear = ['clearTimeout', 'clearInterval', 'cancelAnimationFrame'] as const
/** Time only passes when the clerk does something, for the pages and the sandbox alike. */
vi.useFakeTimers({ toFake: [...toFake, ...toClear] })

/**
 * How long (ms) the clerk looks at the screen after each touch. This is long enough for everything that the app does after a
 * second without input.
 */
const aMoment = 1500

interface Work {
  /** The page on which the work begins. */
  route: string
  /** The user's account; the shop's manager if it is missing. */
  account?: string
  /** What differs from the demo's chain, as in `CHAIN`. */
  chain: string
  /** What the device keeps already. */
  storage?: Record<string, unknown>
  /** Clears what the app holds in memory, as a reload would. */
  forget?: () => unknown
}

/** A simulated user who works with the real pages, in the document of this test, with a separate sandbox. */
export class Clerk implements Hands {
  dice = new Dice(0, 0)
  /** What was tapped, typed and scanned since this list was last emptied. */
  done: string[] = []
  /** Answers a request instead of the sandbox, which `ask` calls. */
  meets?: (path: string, ask: () => Promise<Response>) => Promise<Response>
  private page!: Awaited<ReturnType<typeof openPage>>

  private constructor(
    private readonly server: ReturnType<typeof createServer>,
    private readonly token: string,
    private readonly user: UserInfo,
    private readonly work: Work,
  ) {}

  static async begin(work: Work) {
    // At ten in the morning, so that no sale lasts beyond midnight.
    vi.setSystemTime(new Date().setHours(10, 0, 0, 0))
    const server = createServer({ sandbox: { chain: work.chain, tokenSeconds: 1_000_000 } })
    const ask = await signIn(server, work.account ?? 'manager')
    const user = (await ask('basicdata:OuManagement/GetWithCurrentUser')) as UserInfo
    const clerk = new Clerk(server, ask.token, user, work)
    await clerk.open(work.route, work.storage)
    return clerk
  }

  /** The books and master data of the sandbox. */
  get world() {
    return this.server.sandbox!.world
  }

  /** What differs from the demo's chain. */
  get chain() {
    return this.server.sandbox!.chain.split(', ').filter(Boolean)
  }

  private async open(address: string, kept?: Record<string, unknown>) {
    await this.work.forget?.()
    const { user, token } = this
    const answer = (url: URL, init: RequestInit) => {
      const ask = async () => this.server.app.request(url.href, init)
      return this.meets?.(url.pathname, ask) ?? ask()
    }
    this.page = await openPage(address, { user, storage: kept, backEnd: { token, answer } })
    await this.calm()
  }

  /** Loads the app again. It only knows what the device has stored. */
  async reload() {
    // The next window gets copies.
    const kept = JSON.parse(JSON.stringify(storage.left())) as Record<string, unknown>
    const { address } = this.page.stack.top!
    await this.leave()
    await this.open(address, kept)
  }

  private async leave() {
    this.page.close()
    await this.calm()
  }
  async end() {
    await this.leave()
    servers.delete(this.server)
  }

  /** Opens a page by its address. */
  async goTo(address: string) {
    await this.page.stack.relaunch(address)
    await this.calm()
  }

  place = () => this.page.stack.top?.route ?? ''

  /** Finds an element that can be tapped now, so it must not be covered by a sheet or a dialog. */
  private reach(css: string, name?: Name) {
    const masks = [...document.querySelectorAll('.dialog-mask, .sheet-mask')].filter(visible)
    const top = masks.findLast((mask) => mask.matches('.dialog-mask')) ?? masks.at(-1) ?? document
    const isMeant = (element: Element) =>
      name === undefined || (typeof name === 'string' ? nameOf(element) === name : name.test(nameOf(element)))
    const found = [...top.querySelectorAll<HTMLInputElement>(css)].find(
      (element) => !element.disabled && visible(element) && isMeant(element) && !element.closest('[inert]'),
    )
    if (!found) throw new NotNow(String(name ?? css))
    return found
  }

  async tap(name: Name | undefined, css = 'button, [role=button], [role=checkbox], [role=radio], [role=tab]') {
    const button = this.reach(css, name)
    const said = nameOf(button)
    this.done.push(`[${said.slice(0, 40)}]`)
    button.click()
    await this.calm()
    return said
  }

  /** Answers any dialog, with the first of these buttons that is visible. */
  async answer(...buttons: string[]) {
    const isAnswered = async () => {
      for (const css of buttons) if ((await ifPossible(this.tap(undefined, css))) !== undefined) return true
      return false
    }
    while (await isAnswered());
  }

  async type(text: string | number, css = 'input, textarea') {
    const field = this.reach(css)
    field.focus()
    this.done.push(`"${text}"`)
    field.value = String(text)
    for (const event of ['input', 'change']) field.dispatchEvent(new Event(event, { bubbles: true }))
    await this.calm()
  }

  async key(amount: string) {
    this.done.push(`"${amount}"`)
    for (const digit of amount) {
      this.reach('.van-key', digit).click()
      await this.answered()
    }
    await this.tap('确定', '.number-pad [role=button], .number-pad button')
  }

  async scan(...codes: string[]) {
    for (const code of codes) {
      this.done.push(`▥ ${code}`)
      receive(code, 'PDA_BROADCAST')
      await this.calm()
    }
  }

  show = (code: string) => this.scan(code)

  private seen = (css: string) => [...document.querySelectorAll(css)].filter(visible)
  sees = async (css: string) => this.seen(css).length > 0
  read = async (css: string) => this.seen(css).map(nameOf)

  /** Waits until the app has its answers, and the code that it has requested. */
  private async answered() {
    for (let quiet = 0; quiet < 3;) {
      await new Promise((resolve) => setImmediate(resolve))
      quiet = this.page.isAsked() || this.page.stack.opening ? 0 : quiet + 1
    }
  }

  /** Waits for a moment, like a user who looks at the screen. */
  async calm() {
    await vi.dynamicImportSettled()
    for (let passed = 0; passed < aMoment; passed += 100) {
      await this.answered()
      vi.advanceTimersByTime(100)
    }
    await this.answered()
  }
}
