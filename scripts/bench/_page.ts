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
  await keptText(page, name, JSON.stringify(change(JSON.parse(await keptText(page, name)))))
  await page.goto(address)
}

interface Kept {
  sale: { commodityCollectionData: { skuId: number }[] }
}
/** A sale of so many lines, all like its first one. */
export const withLines = (count: number) => (kept: Kept) => {
  const [line] = kept.sale.commodityCollectionData
  kept.sale.commodityCollectionData = Array.from({ length: count }, (_, at) => ({ ...line, seq: at + 1, skuId: at ? 100_000 + at : line.skuId }))
  return kept
}
