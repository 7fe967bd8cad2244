import type { CDPSession, Page } from 'playwright-core'

export const median = (values: number[]) => [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)]

/** Makes the processor so many times slower, as a shop terminal is. */
export async function slowDown(page: Page, times: number): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: times })
  return session
}

/** Notes the longest task of the main thread from now on. */
export async function watchTasks(page: Page) {
  await page.evaluate(() => {
    const seen = { longest: 0 }
    Object.assign(window, { seen })
    new PerformanceObserver((list) => {
      for (const task of list.getEntries()) seen.longest = Math.max(seen.longest, task.duration)
    }).observe({ type: 'longtask' })
  })
  return () => page.evaluate(() => (window as unknown as { seen: { longest: number } }).seen.longest)
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** The thread's own time, in µs. */
  tdur?: number
  args?: { name?: string }
}
/** The same by the thread's own time: how busy the machine is with others counts for nothing. One at a time. */
export async function watchOwnTasks(page: Page) {
  const session = await page.context().newCDPSession(page)
  const events: TraceEvent[] = []
  session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])))
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['toplevel'] },
    transferMode: 'ReportEvents',
  })
  return async () => {
    const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve))
    await session.send('Tracing.end')
    await complete
    // Other pages that are still open do nothing.
    const main = new Set(
      events
        .filter(({ name, args }) => name === 'thread_name' && args?.name === 'CrRendererMain')
        .map(({ pid, tid }) => `${pid}/${tid}`),
    )
    const tasks = events.filter(
      ({ name, pid, tid }) => name === 'ThreadControllerImpl::RunTask' && main.has(`${pid}/${tid}`),
    )
    return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000
  }
}

/** The texts that the device keeps: reads one, or writes it. */
const keptText = (page: Page, name: string, text?: string) =>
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

/** Changes what the device keeps under a name, and comes back to the page as a reload would. The app itself must not be there meanwhile: it writes back what it holds. */
export async function comeBackWith<T>(page: Page, name: string, change: (kept: T) => T) {
  const address = page.url()
  await page.goto(new URL('/sandbox/barcodes', address).href)
  // What the app had not written yet would come back over the change.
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
/** A sale of so many lines, all like its first one. */
export const withLines = (count: number) => (kept: Kept) => {
  const [line] = kept.sale.commodityCollectionData
  kept.sale.commodityCollectionData = Array.from({ length: count }, (_, at) => ({
    ...line,
    seq: at + 1,
    skuId: at ? 100_000 + at : line.skuId,
  }))
  return kept
}
