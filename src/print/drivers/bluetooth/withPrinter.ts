import { keptPrinters } from '../../kept'
import type { BluetoothKind } from '../../keys'
import { NoPrinter } from '../../queue/noPrinter'
import { inTurn } from '../../queue/turns'
import { connectPrinter, openBluetooth, releasePrinter, type Write } from './connection'

/** Connects a printer for one job and disconnects it afterwards, since other tills want to use it too. */
export const withPrinter = (
  kind: BluetoothKind,
  job: (write: Write) => Promise<void>,
  { deviceId = keptPrinters[kind].deviceId.get(), hasTime = false } = {},
) =>
  inTurn(
    'Bluetooth',
    async () => {
      if (!deviceId) throw new Error('请先连接蓝牙打印机')
      const radio = await openBluetooth()
      try {
        const write = await connectPrinter(radio, kind, deviceId, 7).catch((fault) => {
          console.warn('bluetooth printer', fault)
          throw fault instanceof Error
            ? fault
            : new NoPrinter('打印失败,请重试：蓝牙打印机没有连接上，请确认它已开机并在附近')
        })
        await job(write).catch((fault) => {
          console.warn('bluetooth printer', fault)
          throw new Error('打印中断：蓝牙打印机没有接收完，请检查电源、纸张和距离')
        })
      } finally {
        await releasePrinter(radio, deviceId)
      }
    },
    hasTime,
  )
