const last = new Map<string, Promise<unknown>>()

/** A device does one thing at a time: whoever wants it waits until the one before has finished. */
export function inTurn<T>(
  device: 'Bluetooth' | 'PosPrinterModule' | 'PadPrinterModule',
  work: () => Promise<T>,
): Promise<T> {
  const turn = (last.get(device) ?? Promise.resolve()).then(work)
  last.set(
    device,
    turn.catch(() => {}),
  )
  return turn
}
