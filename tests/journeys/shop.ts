import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createAdaptorServer } from '@hono/node-server'
import type { AddressInfo } from 'node:net'
import {
  chromium,
  selectors,
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type CDPSession,
  type Locator,
  type Page,
} from 'playwright-core'
import { createServer, type ServerOptions } from '../../server/app'
import { stock } from '../../server/sandbox/engine/stock'
import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { findBrowser } from '../../scripts/browser.mjs'
import { moveClock } from '../support/moveClock.mjs'

// Keeps journeys from printing on a print service that somebody else runs on this machine. A journey that prints starts its own.
process.env.PRINT_PORT ??= '1'

export const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  deviceScaleFactor: 2,
}
export const terminal: BrowserContextOptions = { ...phone, viewport: { width: 360, height: 640 } }
export const tablet: BrowserContextOptions = { viewport: { width: 1280, height: 800 }, hasTouch: true }

/** The servers that were started in this file. */
export const sandboxes = new Set<NonNullable<ReturnType<typeof createServer>['sandbox']>>()

/** Starts the app's server on a free port. */
export async function startServer(options: ServerOptions = {}) {
  const { NOTHING, UNSET, CHAIN } = process.env
  const backEnd = {
    ...(options.sandbox ?? { passwordKey: '5f'.repeat(32) }),
    ...(NOTHING && { nothing: Number(NOTHING) }),
    ...(UNSET && { unset: new RegExp(UNSET) }),
    ...(CHAIN !== undefined && { chain: CHAIN }),
  }
  const { app, sandbox } = createServer({ dist: 'dist', ...options, sandbox: backEnd })
  const server = createAdaptorServer({ fetch: app.fetch })
  if (sandbox) {
    sandboxes.add(sandbox)
    server.on('upgrade', sandbox.upgrade)
  }
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  return { address: `http://localhost:${port}`, sandbox: sandbox!, stop: () => server.close() }
}

const program = {
  executablePath: findBrowser(),
  // The last option is needed because old browsers hang when several of them look for a graphics card at the same time.
  args: ['--disable-background-networking', '--disable-component-update', '--disable-quic', '--disable-gpu'],
}
export const installs: BrowserContextOptions = { serviceWorkers: 'allow' }
export const inShanghai: BrowserContextOptions = { locale: 'zh-CN', timezoneId: 'Asia/Shanghai' }

/**
 * Gives taps the time stamps of a user who reads, however fast the test taps. Otherwise the app would ignore a tap on a
 * button that has just appeared under the last tap. A double click by mouse stays as fast as it is. Quick taps of a finger at
 * one place, such as 保存, 送审 and 审核, only look like a double click.
 */
function unhurried() {
  let last = -Infinity
  let byFinger = false
  // Click events only have a pointer type from Chrome 92 on.
  const remember = ({ pointerType }: PointerEvent) => void (byFinger = pointerType === 'touch')
  const stamp = (event: MouseEvent) => {
    if (event.detail !== 1 && !(event.detail && byFinger)) return
    last = Math.max(performance.now() + 2000, last + 500)
    Object.defineProperty(event, 'timeStamp', { value: last })
  }
  window.addEventListener('pointerdown', remember, true)
  window.addEventListener('click', stamp, true)
}

/** The open pages, of which pictures are taken when a journey fails. */
export const openPages = new Set<Page>()

/** Moves the clock of this journey's sandbox, and of the pages that it opens from now on. */
export const setClock = (moment: string) => moveClock(Date.parse(moment) - Date.now())

/** Devices with a touch screen, each with all of its windows. */
const touchScreens = new WeakSet<BrowserContext>()

/** The session that moves a finger on each page. Before Chrome 103 its touches get lost if it is opened later than the page. */
const fingers = new WeakMap<Page, CDPSession>()

/** Makes a click on a touch screen a finger's tap, which number keys and wheels answer in another way than a mouse. */
function tapByFinger(page: Page) {
  const locators = Object.getPrototypeOf(page.locator('*')) as Locator & { byMouse?: Locator['click'] }
  const byMouse = (locators.byMouse ??= locators.click)
  locators.click = function (options) {
    const isTap = touchScreens.has(this.page().context()) && !options?.clickCount
    return isTap ? this.tap(options) : byMouse.call(this, options)
  }
}

async function pageOf(context: BrowserContext, kind: BrowserContextOptions) {
  const moved = Date.now() - performance.timeOrigin - performance.now()
  if (Math.abs(moved) > 60_000) await context.addInitScript(moveClock, moved)
  // tsx adds calls of `__name` to the functions that the benchmarks send to the page, so the page needs this function.
  await context.addInitScript('globalThis.__name = (it) => it')
  await context.addInitScript(unhurried)
  const page = await context.newPage()
  if (kind.hasTouch) {
    touchScreens.add(context)
    fingers.set(page, await context.newCDPSession(page))
  }
  tapByFinger(page)
  page.on('pageerror', (error) => console.error('page error:', error.message))
  openPages.add(page)
  page.on('close', () => openPages.delete(page))
  return page
}

// Playwright calls `checkVisibility` to see whether an element is visible, which exists from Chrome 105 on. Only a selector's
// script can add it in the context where Playwright calls it.
await selectors.register('unused', { content: 'Element.prototype.checkVisibility ??= () => true' })

let browser: Promise<Browser> | undefined

/**
 * A new device. It doesn't install the app, since each one would load its thousand files. A test that needs them without a network
 * passes `installs`.
 */
export async function openDevice(kind: BrowserContextOptions) {
  browser ??= chromium.launch(program)
  return pageOf(await (await browser).newContext({ serviceWorkers: 'block', ...inShanghai, ...kind }), kind)
}

/**
 * Opens a device that stores its files in a folder, as users' devices do. Pass the folder again to reopen the device.
 * `openDevice` opens a private window instead, where each write to the database goes through the browser's main process and
 * takes five times as long.
 */
export async function openOwnDevice(kind: BrowserContextOptions, folder = newFolder()) {
  return pageOf(await chromium.launchPersistentContext(folder, { ...program, ...inShanghai, ...kind }), kind)
}

// The test runner ends its workers with this signal, which by default triggers no "exit" event.
process.once('SIGTERM', () => process.exit())

/** A folder for a device's files, which can be opened again after its browser was closed. */
export function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'device-'))
  // Deletes the folder only at the end, because the browser still writes to it while it closes.
  process.on('exit', () => {
    try {
      rmSync(folder, { recursive: true, force: true })
    } catch {
      // On Windows, open files can't be deleted.
    }
  })
  return folder
}

export const closeBrowser = async () => (await browser)?.close()

/** Goods that the manager's shop sells without any dialog, and of which it has more than this many pieces. */
export const plainGoods = (world: World, pieces = 4) =>
  catalogue(world).skus.filter(
    (sku) =>
      sku.status &&
      !sku.uniqueMgt &&
      !sku.lotMgt &&
      !sku.isCombine &&
      !sku.serviceProductEnabled &&
      stock(world).qty(21, sku.skuId) > pieces,
  )

export const square = 'pages/kivoHome/pages/serviceHome/index'

/** Ticks the agreement. A click could untick it, since a used device may remember that it was ticked. */
export const agree = (page: Page) => page.getByLabel('已阅读并同意').check()

/** Signs in as a user would, from the first screen to the first page: the launcher, or the service square of the chain's users. */
export async function signIn(
  page: Page,
  address: string,
  account: string,
  { remembered = false, first = 'pages/home/home' } = {},
) {
  await page.goto(address)
  await page.getByPlaceholder('手机号/授权账号').fill(`${account}@demo.com`)
  await page.getByPlaceholder('密码').fill('demo1234')
  await agree(page)
  if (remembered) await page.getByLabel('七天内自动登录').check()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.locator(`[data-route="${first}"]`).waitFor()
}

/** Reads or writes a text that the device stores on its disk. */
export const keptText = (page: Page, name: string, text?: string) =>
  page.evaluate(
    async ([name, text]) => {
      const open = indexedDB.open('values', 1)
      await new Promise((resolve) => (open.onsuccess = resolve))
      const transaction = open.result.transaction('texts', 'readwrite')
      const texts = transaction.objectStore('texts')
      const answer = text === undefined ? texts.get(name!) : texts.put(text, name)
      await new Promise((resolve) => (transaction.oncomplete = resolve))
      open.result.close()
      return String(answer.result)
    },
    [name, text],
  )

/** Saves a picture of the screen, to look at later. */
export async function look(page: Page, name: string) {
  mkdirSync('.cache/screens', { recursive: true })
  await page.screenshot({ path: `.cache/screens/${name}.png` })
}

export const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** From the launcher to the cashier's screen, at the shop's usual counter or at another one. */
export async function openTill(page: Page, counter = '1 号收银台') {
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  if (counter !== '1 号收银台') {
    await page.getByRole('button', { name: /1 号收银台/ }).click()
    await tap(page, counter)
  }
  await tap(page, '开始收银')
}

/** Opens the cashier's screen, and waits until it is ready for the next customer. */
export async function beginSelling(page: Page) {
  await openTill(page)
  await page.getByText('扫描商品开始收银').waitFor()
}

/**
 * A keyboard-wedge scanner: it types into the focused element, and waits for nothing. The keys have the scanner's own times, since a
 * busy machine would deliver them too late. There is a pause before the next piece of the same goods: without it, it would count as
 * the same piece scanned twice.
 */
export const typeCode = (page: Page, code: string) =>
  page.evaluate((text) => {
    const scanner = window as { scanned?: number }
    const keys = [...text, 'Enter']
    const end = (scanner.scanned = Math.max(performance.now(), (scanner.scanned ?? -Infinity) + 1100))
    for (const [index, key] of keys.entries()) {
      const at = document.activeElement ?? document.body
      const press = (type: string) => {
        const event = new KeyboardEvent(type, { key, bubbles: true, cancelable: true })
        Object.defineProperty(event, 'timeStamp', { value: end - (keys.length - index) * 5 })
        return at.dispatchEvent(event)
      }
      // A key that no listener handles has its usual effect in a field.
      if (press('keydown') && at instanceof HTMLInputElement) {
        if (key === 'Enter') at.form?.requestSubmit()
        else document.execCommand('insertText', false, key)
      }
      press('keyup')
    }
  }, code)

/** Scans from the open bill, with a scanner that types. */
export async function scan(page: Page, ...codes: string[]) {
  await tap(page, '扫描')
  await page.getByRole('button', { name: /^确定（/ }).waitFor()
  for (const code of codes) await typeCode(page, code)
  await page.getByRole('button', { name: `确定（${codes.length} 件）` }).click()
}

/** Drags a finger across the screen, from place to place. */
export async function drag(page: Page, places: { x: number; y: number }[]) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: typeof places) =>
    fingers.get(page)!.send('Input.dispatchTouchEvent', { type, touchPoints })
  for (const [at, place] of places.entries()) await touch(at ? 'touchMove' : 'touchStart', place)
  // After a fast swipe the browser would only use the next tap to stop the scrolling.
  await page.waitForTimeout(150)
  await touch('touchEnd')
}

/** A signature. */
export async function draw(page: Page) {
  const canvas = page.locator('.signature canvas')
  // Waits until the sheet has stopped moving.
  await canvas.tap({ trial: true })
  const { x, y } = (await canvas.boundingBox())!
  await drag(
    page,
    Array.from({ length: 20 }, (_, at) => ({ x: x + 40 + at * 8, y: y + 60 + Math.sin(at) * 30 })),
  )
}
