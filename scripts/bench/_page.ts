import { mkdirSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { CDPSession, Page } from 'playwright-core'
import { build } from 'vite'
import { keptText } from '../../tests/journeys/shop'

/**
 * Builds a page with nothing but this script, in the same way as the app, to measure the least time that something takes.
 * Returns its folder.
 */
export async function buildBaseline(name: string, script: string) {
  const root = `.cache/baseline/${name}`
  mkdirSync(root, { recursive: true })
  writeFileSync(`${root}/index.html`, '<div id="app"></div><script type="module" src="./main.js"></script>')
  writeFileSync(`${root}/main.js`, script)
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': resolve('src') } },
    build: { outDir: 'dist', emptyOutDir: true },
  })
  return `${root}/dist`
}

export const median = (values: number[]) => [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)]

/** One session for each page: two would both slow it down after a reload. */
const sessions = new WeakMap<Page, Promise<CDPSession>>()
function sessionOf(page: Page) {
  const session = sessions.get(page) ?? page.context().newCDPSession(page)
  sessions.set(page, session)
  return session
}

/** Makes the processor this many times slower, like that of a shop terminal. */
export async function slowDown(page: Page, times: number): Promise<CDPSession> {
  const session = await sessionOf(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: times })
  return session
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** When it began, in µs. */
  ts: number
  dur?: number
  /** The processor time of the thread, in µs. */
  tdur?: number
  args?: { name?: string }
}
/**
 * How long each task of the main thread takes from now on (ms), in its own processor time: other load on the machine doesn't
 * count, nor does the browser's full garbage collection, which may come at any time. One watch at a time.
 */
async function traceTasks(page: Page) {
  const session = await sessionOf(page)
  // The test's own tools are loaded into the page with the first look at it, and aren't part of its work.
  await page.evaluate(() => {})
  await page.locator('body').waitFor()
  await page.locator('body').evaluate(() => {})
  const events: TraceEvent[] = []
  const collect = ({ value }: { value: object[] }) => events.push(...(value as TraceEvent[]))
  session.on('Tracing.dataCollected', collect)
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['toplevel', 'v8'] },
    transferMode: 'ReportEvents',
  })
  return async () => {
    const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve))
    await session.send('Tracing.end')
    await complete
    session.off('Tracing.dataCollected', collect)
    // Other pages that are still open do nothing.
    const mainThreads = new Set(
      events
        .filter(({ name, args }) => name === 'thread_name' && args?.name === 'CrRendererMain')
        .map(({ pid, tid }) => `${pid}/${tid}`),
    )
    const eventsNamed = (eventName: string) =>
      events.filter(({ name, pid, tid }) => name === eventName && mainThreads.has(`${pid}/${tid}`))
    const garbageCollections = eventsNamed('MajorGC')
    return eventsNamed('ThreadControllerImpl::RunTask').map(({ ts, dur = 0, tdur = 0, pid }) => {
      const within = garbageCollections.filter((one) => one.pid === pid && one.ts >= ts && one.ts < ts + dur)
      return within.reduce((rest, one) => rest - (one.tdur ?? 0), tdur) / 1000
    })
  }
}

/** The longest task, in processor time. */
export async function watchLongestTask(page: Page) {
  const tasks = await traceTasks(page)
  return async () => Math.max(...(await tasks()))
}

/** The processor time of the main thread. */
export async function watchProcessorTime(page: Page) {
  const tasks = await traceTasks(page)
  return async () => (await tasks()).reduce((sum, time) => sum + time, 0)
}

/**
 * Changes a value that the device stores, and comes back to the page as a reload would. The app itself must not be open
 * meanwhile: it writes back what it has in memory.
 */
export async function comeBackWith<T>(page: Page, name: string, change: (kept: T) => T) {
  const address = page.url()
  await page.goto(new URL('/sandbox/barcodes', address).href)
  // What the app hadn't written yet would overwrite the change.
  await page.evaluate(() =>
    Object.keys(localStorage)
      .filter((key) => key.startsWith('left:'))
      .forEach((key) => localStorage.removeItem(key)),
  )
  await keptText(page, name, JSON.stringify(change(JSON.parse(await keptText(page, name)))))
  await page.goto(address)
}

interface Kept {
  sale: { commodityCollectionData: { skuId: number }[] }
}
/** Gives the sale this many lines, all like its first one. */
export const withLines = (count: number) => (openSale: Kept) => {
  const [line] = openSale.sale.commodityCollectionData
  openSale.sale.commodityCollectionData = Array.from({ length: count }, (_, at) => ({
    ...line,
    seq: at + 1,
    skuId: at ? 100_000 + at : line.skuId,
  }))
  return openSale
}
