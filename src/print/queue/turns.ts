const last = new Map<string, Promise<unknown>>()
const waiting = new Map<string, number>()
/** Whether somebody waits for a device: whoever has it for long gives way. */
export const isAwaited = (device: string) => !!waiting.get(device)

/**
 * A device does one thing at a time: whoever wants it waits until the one before has finished. Nobody gives way to work that
 * `hasTime`: two long jobs would only take turns.
 */
export function inTurn<T>(
  device: 'Bluetooth' | 'PosPrinterModule' | 'PadPrinterModule',
  work: () => Promise<T>,
  hasTime = false,
): Promise<T> {
  const count = (more: number) => waiting.set(device, (waiting.get(device) ?? 0) + (hasTime ? 0 : more))
  count(1)
  const turn = (last.get(device) ?? Promise.resolve()).then(() => {
    count(-1)
    return work()
  })
  last.set(
    device,
    turn.catch(() => {}),
  )
  return turn
}
