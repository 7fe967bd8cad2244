import type { BrowserContextOptions, Page } from 'playwright-core'
import { newFolder, openOwnDevice, signIn } from '../journeys/shop'
import { nameOf } from './hands'
import { watchPage } from './watchPage'

const begin = () => void (window.hasOwnTime = true)

/** The device that a person uses. It may lose power at any moment, and is then switched on again. */
export class Device {
  page!: Page
  /** Resolves when a device that has lost power is on again. */
  back?: Promise<void>
  /** Whether the device asked for a password when it was last switched on. A browser stores a sign-in only some seconds later. */
  askedWho = false
  private hasOwnTime = false
  /** Its files outlive its browser. */
  private readonly folder = newFolder()

  constructor(
    private readonly address: string,
    private readonly account: string,
    private readonly kind: BrowserContextOptions,
    private readonly watch: (page: Page) => void,
  ) {}

  /** Signs in, unless the device still knows who was here. */
  async switchOn() {
    const kind = { serviceWorkers: 'block' as const, ...this.kind }
    this.page = await openOwnDevice(kind, this.folder)
    this.page.setDefaultTimeout(60_000)
    this.watch(this.page)
    await this.page.context().addInitScript(watchPage)
    await this.page.context().addInitScript(`window.nameOf = ${nameOf}`)
    await this.page.goto(this.address)
    const password = this.page.getByPlaceholder('密码')
    await password.or(this.page.locator('[data-route="pages/home/home"]')).first().waitFor()
    this.askedWho = await password.isVisible()
    if (this.askedWho) await signIn(this.page, this.address, this.account, { remembered: true })
    if (this.hasOwnTime) await this.takeTime()
  }

  /** From now on, time only passes with the person's steps. */
  async takeTime() {
    this.hasOwnTime = true
    await this.page.context().addInitScript(begin)
    await this.page.evaluate(begin)
  }

  /** Its battery is empty: nothing is written any more. */
  async goOut() {
    const context = this.page.context()
    this.back = (async () => {
      const out = new Promise((resolve) => context.once('close', resolve))
      const browser = await context.newCDPSession(this.page)
      void browser.send('Browser.crash').catch(() => {})
      await out
      await this.switchOn()
    })().finally(() => (this.back = undefined))
    await this.back
  }
}
