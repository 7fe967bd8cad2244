import { bluetooth } from '@/platform'
import { state } from '@/store'
import { connectPrinter, openBluetooth, releasePrinter, writeInChunks } from './connection'
import { prepareEncoding } from './gb18030'
import { withPrinter } from './withPrinter'
import { keptPrinters } from '../../kept'
import type { Driver } from '../../queue/task'
import { inTurn } from '../../queue/turns'
import type { Preparation } from '../../usePrinterReady'
import { receiptJob } from './receipt'
import { BluetoothPrinting } from './plainReceipt'

/** The receipt printer that this device remembers, else the one that the settings name. */
const receiptPrinter = () => keptPrinters.pos.deviceId.get() || state.getInfo?.printerCode

/** Prints receipts on a Bluetooth printer. */
export const BluetoothPrintingEntrance: Driver = async ({ paper, copies }) => {
  if (paper.kind !== 'sale' && paper.kind !== 'list') return
  const deviceId = receiptPrinter()
  if (!deviceId) throw new Error('请在打印设置选择打印机')
  const plain = paper.plain && Array.from(BluetoothPrinting(paper.plain))
  const bytes = plain
    ? Uint8Array.from(Array.from({ length: copies }, () => plain).flat())
    : await receiptJob(paper, copies)
  await withPrinter('pos', (write) => writeInChunks(write, bytes, { size: 15, pause: 30 }), { deviceId })
}

/** Prepares the printer while the first customer is served. A receipt that is ready sooner waits for this. */
export const preparation: Preparation = {
  async begin() {
    const deviceId = receiptPrinter()
    prepareEncoding()
    if (deviceId)
      await inTurn('Bluetooth', async () => void (await connectPrinter(await openBluetooth(), 'pos', deviceId)))
  },
  async end() {
    const [radio, deviceId] = [bluetooth(), receiptPrinter()]
    if (radio && deviceId) await inTurn('Bluetooth', () => releasePrinter(radio, deviceId))
  },
}
