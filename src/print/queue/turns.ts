const lastTurns = new Map<string, Promise<unknown>>()
const waitingCounts = new Map<string, number>()
/** Whether another job is waiting for a device. Long jobs let it go first. */
export const isAwaited = (device: string) => !!waitingCounts.get(device)

/**
 * Runs one job at a time on a device: each job waits until the previous one has finished. Long jobs don't give way to a
 * job that `hasTime`, otherwise two long jobs would keep taking turns.
 */
export function inTurn<T>(
  device: 'Bluetooth' | 'PosPrinterModule' | 'PadPrinterModule',
  work: () => Promise<T>,
  hasTime = false,
): Promise<T> {
  const count = (more: number) => waitingCounts.set(device, (waitingCounts.get(device) ?? 0) + (hasTime ? 0 : more))
  count(1)
  const turn = (lastTurns.get(device) ?? Promise.resolve()).then(() => {
    count(-1)
    return work()
  })
  lastTurns.set(
    device,
    turn.catch(() => {}),
  )
  return turn
}
