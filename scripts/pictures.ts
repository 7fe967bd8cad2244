// npm run pictures <folder>: takes a picture of every page, on a phone, a shop's terminal and a tablet.
// npm run pictures compare <before> <after>: names the pages that look different, and marks where.
// pictures.json has the values that pages get from the page that opens them.
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { createServer } from 'vite'
import type { PageDefinition } from '@/platform'
import type { BillKind } from '../server/sandbox/engine/kind'
import type { World } from '../server/sandbox/world'
import { moveClock } from '../tests/support/moveClock.mjs'

type Kept = Record<string, string>

interface Place {
  /** The account that opens it, or "till"; by default the head office. */
  as?: string
  query?: string
  /** What the page that opens it stores for it in the window. */
  session?: Kept
}

const fixedTime = new Date('2026-03-18T10:30:00+08:00')
// Every clock stands still, also while the sandbox loads.
Date.now = () => fixedTime.getTime()
moveClock(0)
const { beginSelling, closeBrowser, openDevice, phone, signIn, square, startServer, tablet, terminal, typeCode } =
  await import('../tests/journeys/shop')
const { billsOf } = await import('../server/sandbox/engine/bills')

/** The first pages of accounts that don't start on the launcher. */
const firstPages: Record<string, string> = { chain: square, rooms: 'pages/smartMachine/smartMachineHome' }
const signInPage = 'pages/login/login'
const cashier = 'pages/mobilePOS/POSCashier/POSCashier'
/** A placeholder for the app's own address. */
const addressPlaceholder = 'http://app'

const devicesAtOnce = 3
/** How long a page may take on a busy machine to load, and to stop changing (ms). */
const patience = 20_000
/** Each process has its own server and browser, and takes every nth page. */
const processes = Number(process.env.PROCESSES ?? 4)
const sideBySide = (work: (index: number) => Promise<void>) =>
  Promise.all(Array.from({ length: devicesAtOnce }, (_, index) => work(index)))

/** All pages named in any `routes.ts`. */
async function allRoutes() {
  const vite = await createServer({
    server: { middlewareMode: true, ws: false, watch: null },
    appType: 'custom',
    logLevel: 'error',
    optimizeDeps: { noDiscovery: true },
  })
  const files = readdirSync('src/pages', { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(^|\/)routes\.ts$/.test(file),
  )
  const modules = await Promise.all(files.map((file) => vite.ssrLoadModule(`/src/pages/${file}`)))
  await vite.close()
  const routes = modules.flatMap((module) => (module.default as PageDefinition[]).map(({ route }) => route))
  return routes.filter((route) => route.startsWith('pages/')).sort()
}

/** The demo's bills get their numbers when their kind is first opened. This opens all kinds in the same order each time. */
async function numberBills(world: World) {
  const files = readdirSync('server/sandbox', { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.endsWith('.ts') && !/test|services/.test(file),
  )
  for (const file of files.sort()) {
    const billKinds = Object.values((await import(`../server/sandbox/${file}`)) as object).filter(
      (it) => typeof it?.demo === 'function' && typeof it.file === 'string',
    )
    for (const kind of billKinds as Pick<BillKind, 'file' | 'demo'>[]) billsOf(world, kind)
  }
}

/** What a page shows while it loads. */
const loadingSigns = '[aria-busy="true"], .loading-mask, .loading-dots'

/**
 * A picture of the page once it is stable: no answer is missing, nothing says that it is loading, and two pictures in a row
 * are the same.
 */
async function pictureOf(page: Page, isBusy: () => boolean) {
  let lastPicture: Buffer | undefined
  const end = performance.now() + patience
  while (performance.now() < end) {
    const picture = await page.screenshot({ animations: 'disabled' })
    const isLoading = isBusy() || (await page.locator(loadingSigns).filter({ visible: true }).count()) > 0
    if (!isLoading && lastPicture?.equals(picture)) return picture
    lastPicture = isLoading ? undefined : picture
    await wait(100)
  }
  return lastPicture ?? page.screenshot({ animations: 'disabled' })
}

/** Returns a function that tells whether the page waits for an answer, or has received one a moment ago. */
function watchRequests(page: Page) {
  const openRequests = new Set<unknown>()
  let quietSince = performance.now()
  const noteEnd = (request: unknown) => {
    openRequests.delete(request)
    quietSince = performance.now()
  }
  page.on('request', (request) => openRequests.add(request))
  page.on('requestfinished', noteEnd)
  page.on('requestfailed', noteEnd)
  return () => openRequests.size > 0 || performance.now() - quietSince < 200
}

/** Runs in the browser: replaces everything that is stored on the device. */
async function prepare({ local, session }: { local: Kept; session: Kept }) {
  for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name!)
  for (const [home, values] of [
    [localStorage, local],
    [sessionStorage, session],
  ] as const) {
    home.clear()
    for (const [name, value] of Object.entries(values)) home.setItem(name, value)
  }
}

async function takeAll(folder: string) {
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  const parts = Array.from({ length: processes }, (_, part) =>
    fork(process.argv[1], [folder], { env: { ...process.env, PART: String(part) } }),
  )
  await Promise.all(
    parts.map(async (part, index) => {
      const [code] = await once(part, 'exit')
      if (code === 0) return
      console.error(`process ${index + 1} of ${processes} has died: its pages have no pictures`)
      for (const other of parts) other.kill()
      process.exit(1)
    }),
  )
  console.log(`${readdirSync(folder).length} pictures in ${Math.round(performance.now() / 1000)} s`)
}

async function take(folder: string, part: number) {
  const places = JSON.parse(readFileSync(process.env.PLACES ?? 'scripts/pictures.json', 'utf8')) as Record<
    string,
    Place
  >
  const routes = (await allRoutes())
    .filter((route) => route.includes(process.env.ONLY ?? ''))
    .filter((_, index) => index % processes === part)
  const { address, sandbox } = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
  await numberBills(sandbox.world)

  async function openStill(kind: BrowserContextOptions) {
    const page = await openDevice({ ...kind, deviceScaleFactor: 1, reducedMotion: 'reduce' })
    // Each page begins at the same moment; charts and lists need a running clock.
    await page.addInitScript(`(${moveClock})(${fixedTime.getTime()} - Date.now())`)
    return page
  }
  /** What is stored on the device of a signed-in user; "till" is the device of a manager who sells. */
  async function storageOf(account: string) {
    const page = await openStill(phone)
    const isBusy = watchRequests(page)
    await signIn(page, address, account === 'till' ? 'manager' : account, {
      remembered: true,
      first: firstPages[account],
    })
    if (account === 'till') await beginSelling(page)
    // The launcher sets the user's shop a moment later.
    await pictureOf(page, isBusy)
    await wait(1000)
    const kept = await page.evaluate(() => ({ ...localStorage }) as Kept)
    await page.context().close()
    return kept
  }
  const accounts = new Set(['office', ...routes.map((route) => places[route]?.as ?? 'office')])
  const storageByAccount = new Map(
    await Promise.all([...accounts].map(async (account) => [account, await storageOf(account)] as const)),
  )

  const failures = new Set<string>()
  async function visit(
    page: Page,
    route: string,
    isBusy: () => boolean,
    screens: Record<string, BrowserContextOptions>,
  ) {
    const { as = 'office', query = '', session = {} } = places[route] ?? {}
    await page.goto(`${address}/icon.svg`)
    await page.evaluate(prepare, {
      local: route === signInPage ? {} : storageByAccount.get(as)!,
      session: JSON.parse(JSON.stringify(session).replaceAll(addressPlaceholder, address)) as Kept,
    })
    if (as === 'till') {
      // The till's pages open from a sale, so one is begun first.
      await page.goto(`${address}/#/${cashier}`)
      await page.getByText('扫描商品开始收银').waitFor()
      await typeCode(page, '6901234500048')
      await page.getByText('纯棉圆领上衣').first().waitFor()
    }
    if (route !== cashier) await page.goto(`${address}/#/${route}${query}`)
    await page
      .locator(`[data-route="${route}"]`)
      .first()
      .waitFor({ timeout: patience })
      .catch(() => failures.add(route))
    for (const [name, { viewport }] of Object.entries(screens)) {
      await page.setViewportSize(viewport!)
      writeFileSync(
        `${folder}/${route.slice('pages/'.length).replaceAll('/', '.')} ${name}.png`,
        await pictureOf(page, isBusy),
      )
    }
  }
  for (const screens of [{ phone, terminal }, { tablet }] as Record<string, BrowserContextOptions>[]) {
    const remainingRoutes = routes.values()
    await sideBySide(async () => {
      const page = await openStill(Object.values(screens)[0])
      const isBusy = watchRequests(page)
      for (const route of remainingRoutes)
        await visit(page, route, isBusy, screens).catch((error: Error) =>
          failures.add(`${route}: ${error.message.split('\n')[0]}`),
        )
      await page.context().close()
    })
  }
  for (const route of failures) console.log(`didn't open: ${route}`)
}

/** Runs in the browser, which reads and writes pictures. */
async function difference([before, after]: string[]) {
  const pixelsOf = async (text: string) => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${text}`)).blob())
    const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
    pen.drawImage(picture, 0, 0)
    return pen.getImageData(0, 0, picture.width, picture.height)
  }
  const [pixelsBefore, pixelsAfter] = [await pixelsOf(before), await pixelsOf(after)]
  const { width, height } = pixelsBefore
  const marked = new ImageData(width, height)
  let [count, isPlain] = [0, false]
  for (let at = 0; at < pixelsBefore.data.length; at += 4) {
    const distance = Math.max(
      ...[0, 1, 2].map((part) => Math.abs(pixelsBefore.data[at + part] - pixelsAfter.data[at + part])),
    )
    const differs = distance > 4
    if (differs) count++
    isPlain ||= distance > 40
    const grey = 200 + (pixelsBefore.data[at] + pixelsBefore.data[at + 1] + pixelsBefore.data[at + 2]) / 14
    marked.data.set(differs ? [230, 0, 60, 255] : [grey, grey, grey, 255], at)
  }
  // The browser doesn't always smooth the edge of an icon in the same way.
  if (!isPlain && count < 50) return { count: 0, picture: '' }
  const sheet = document.createElement('canvas')
  Object.assign(sheet, { width: width * 3 + 20, height })
  const pen = sheet.getContext('2d')!
  for (const [index, pixels] of [pixelsBefore, marked, pixelsAfter].entries())
    pen.putImageData(pixels, index * (width + 10), 0)
  return { count, picture: sheet.toDataURL().split(',')[1] }
}

async function compare(before: string, after: string) {
  const [namesBefore, namesAfter] = [before, after].map((folder) =>
    readdirSync(folder).filter((name) => name.endsWith('.png')),
  )
  const marks = `${after}/differences`
  rmSync(marks, { recursive: true, force: true })
  mkdirSync(marks, { recursive: true })
  const differences: { name: string; count: number }[] = []
  await sideBySide(async (part) => {
    const page = await openDevice({})
    for (const name of namesAfter.filter((_, index) => index % devicesAtOnce === part)) {
      if (!existsSync(`${before}/${name}`)) continue
      const files = [before, after].map((folder) => readFileSync(`${folder}/${name}`))
      if (files[0].equals(files[1])) continue
      const { count, picture } = await page.evaluate(
        difference,
        files.map((file) => file.toString('base64')),
      )
      if (!count) continue
      differences.push({ name, count })
      writeFileSync(`${marks}/${name}`, picture, 'base64')
    }
  })
  differences.sort((one, other) => other.count - one.count)
  for (const { name, count } of differences) console.log(`${String(count).padStart(8)}  ${name}`)
  for (const [what, names] of [
    ['gone', namesBefore.filter((name) => !namesAfter.includes(name))],
    ['new', namesAfter.filter((name) => !namesBefore.includes(name))],
  ] as const) {
    if (names.length) console.log(`${what}: ${names.join(', ')}`)
  }
  console.log(
    `${differences.length} of ${namesAfter.length} pictures differ${differences.length ? `: see ${marks}` : ''}`,
  )
}

const [first, ...others] = process.argv.slice(2)
if (first === 'compare') await compare(others[0], others[1])
else if (process.env.PART) await take(first, Number(process.env.PART))
else if (first) await takeAll(first)
else console.log('npm run pictures <folder>, or npm run pictures compare <before> <after>')
await closeBrowser()
process.exit()
