/** How long a till may be blocked at a time (ms). */
const portion = 8

/**
 * Draws on a printer without blocking the till. A long receipt takes thousands of calls, which are made in portions and
 * in their order.
 */
export async function inPortions<Printer extends object>(printer: Printer, draw: (printer: Printer) => void) {
  const calls: (() => void)[] = []
  const methods = printer as Record<string, (...args: unknown[]) => unknown>
  draw(
    new Proxy(printer, {
      get:
        (_printer, method: string) =>
        (...args: unknown[]) =>
          void calls.push(() => methods[method](...args)),
    }),
  )
  let portionStart = performance.now()
  for (const call of calls) {
    call()
    if (performance.now() - portionStart < portion) continue
    await new Promise((resolve) => setTimeout(resolve))
    portionStart = performance.now()
  }
}
