import { storage } from '@/platform'
import { state } from '@/store'
import { connectPrinter, inTurn, openBluetooth, releasePrinter, rememberPrinter, writeInChunks } from '../../bluetooth/connection'
import type { PrintConfig } from '../../printConfig'
import { NoPrinter } from '../../queue/noPrinter'
import type { Driver } from '../../queue/task'
import { receiptJob } from './job'

/** The receipt printer that this device remembers, else the one that the settings name. */
export function receiptPrinter() {
  const deviceId = storage.get('posdeviceId') || (state.getInfo as PrintConfig | null)?.printerCode
  if (!deviceId) throw new Error('请在打印设置选择打印机')
  rememberPrinter('pos', deviceId)
  return deviceId
}

/** Receipts on a printer that is reached over the air, and let go of after each. */
export const BluetoothPrintingEntrance: Driver = async ({ paper, copies }) => {
  if (paper.kind !== 'sale' && paper.kind !== 'list') return
  const deviceId = receiptPrinter()
  const bytes = await receiptJob(paper.kind, paper.blocks, copies)
  await inTurn(async () => {
    const radio = await openBluetooth()
    try {
      const write = await connectPrinter(radio, 'pos').catch((fault) => {
        console.warn('bluetooth printer', fault)
        throw new NoPrinter('打印失败,请重试：蓝牙打印机没有连接上，请确认它已开机并在附近')
      })
      await writeInChunks(write, bytes, { size: 15, pause: 30 }).catch((fault) => {
        console.warn('bluetooth printer', fault)
        throw new Error('打印中断：蓝牙打印机没有接收完，请检查电源、纸张和距离')
      })
    } finally {
      await releasePrinter(radio, deviceId)
    }
  })
}
