import { plugin } from '@/platform'

/** How receipts and bills come onto paper. The language key belongs to the home pack. */
export const PRINTER_TYPES = [
  { code: 2, label: '蓝牙打印', key: '424PT02' },
  { code: 3, label: 'PDA一体机打印', key: '424PT03' },
  { code: 4, label: 'C-lodop打印', key: '424PT04' },
  { code: 5, label: '一体机(迈宝乐)', key: '373fc9de-4cc0-11f0-b79d-0242c0a60003' },
  { code: 6, label: 'usb打印(通用)', key: '373fca03-4cc0-11f0-b79d-0242c0a60003' },
  { code: 7, label: '商米收银机内置打印', key: '373fca28-4cc0-11f0-b79d-0242c0a60003' },
  { code: 8, label: '汉印打印机网络版', key: '373fca4e-4cc0-11f0-b79d-0242c0a60003' },
  { code: 9, label: '汉印打印机USB版', key: '373fca75-4cc0-11f0-b79d-0242c0a60003' },
  { code: 10, label: '商米打印机网络版', key: 'ShangmiPrinterNetworkVersion' },
] as const

/** A counter may have a printer for labels too. */
export const COUNTER_PRINTER_TYPES = [
  ...PRINTER_TYPES,
  { code: 11, label: '佳博标签打印机网络版', key: 'labelPrinterInNetwork' },
]

/** What the native shell must bring for it. The print service needs nothing. */
const plugIns: Record<number, string> = {
  2: 'Bluetooth',
  3: 'LcPrinter',
  5: 'CSNPrinterModule',
  6: 'PadPrinterModule',
  ...Object.fromEntries([7, 8, 9, 10, 11].map((code) => [code, 'PosPrinterModule'])),
}
export const canPrintHere = (printerType: number) => !plugIns[printerType] || !!plugin(plugIns[printerType])

/** The print service on a shop's PC, which also prints bills. */
export const printServiceType = 4
export const bluetoothType = 2
export const usbType = 6

/** Bluetooth printers and handhelds know a receipt of their own, for shops that have designed none. */
export const hasPlainReceipt = (type: number) => type === bluetoothType || type === 3

/** What is reached by an address: a PC, or a printer in the network. */
export const hasAddress = (type: unknown) => [4, 8, 10, 11].includes(Number(type))

/** Printers of their own in the network can't be reached without their address. */
export const needsPrinterIp = (type: unknown) => Number(type) === 8 || Number(type) === 10
