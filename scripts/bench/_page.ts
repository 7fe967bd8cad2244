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
