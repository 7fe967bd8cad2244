import { plugin } from '@/platform'
import type { PrintConfig } from '@/store'

/** The kinds of printers, as settings and tasks number them. */
export const printerTypes = {
  bluetooth: 2,
  handheld: 3,
  /** The print service on a shop's PC, which also prints bills. */
  service: 4,
  allInOne: 5,
  usb: 6,
  builtIn: 7,
  hanyinNetwork: 8,
  hanyinUsb: 9,
  sunmiNetwork: 10,
  labels: 11,
} as const
/**
 * A value for each type of printer; a new type doesn't compile without one. Other numbers are allowed, since a shop's
 * settings may name unknown types.
 */
export type OfEachPrinter<T> = Record<(typeof printerTypes)[keyof typeof printerTypes], T> & Record<number, T>

const { bluetooth, handheld, service, allInOne, usb, builtIn, hanyinNetwork, hanyinUsb, sunmiNetwork, labels } =
  printerTypes

/** How receipts and bills are printed. The text keys belong to the home pack. */
export const printerChoices = [
  { code: bluetooth, label: '蓝牙打印', key: '424PT02' },
  { code: handheld, label: 'PDA一体机打印', key: '424PT03' },
  { code: service, label: 'C-lodop打印', key: '424PT04' },
  { code: allInOne, label: '一体机(迈宝乐)', key: '373fc9de-4cc0-11f0-b79d-0242c0a60003' },
  { code: usb, label: 'usb打印(通用)', key: '373fca03-4cc0-11f0-b79d-0242c0a60003' },
  { code: builtIn, label: '商米收银机内置打印', key: '373fca28-4cc0-11f0-b79d-0242c0a60003' },
  { code: hanyinNetwork, label: '汉印打印机网络版', key: '373fca4e-4cc0-11f0-b79d-0242c0a60003' },
  { code: hanyinUsb, label: '汉印打印机USB版', key: '373fca75-4cc0-11f0-b79d-0242c0a60003' },
  { code: sunmiNetwork, label: '商米打印机网络版', key: 'ShangmiPrinterNetworkVersion' },
] as const

/** A counter may have a printer for labels too. */
export const counterPrinterChoices = [
  ...printerChoices,
  { code: labels, label: '佳博标签打印机网络版', key: 'labelPrinterInNetwork' },
]

/** Printers for receipts and kitchen tickets that share one plug-in. */
export const receiptPrinters: number[] = [builtIn, hanyinNetwork, hanyinUsb, sunmiNetwork]

/** The plug-in of the native shell that each type of printer needs. The print service needs none. */
const plugIns: OfEachPrinter<string> = {
  [bluetooth]: 'Bluetooth',
  [handheld]: 'LcPrinter',
  [service]: '',
  [allInOne]: 'CSNPrinterModule',
  [usb]: 'PadPrinterModule',
  [builtIn]: 'PosPrinterModule',
  [hanyinNetwork]: 'PosPrinterModule',
  [hanyinUsb]: 'PosPrinterModule',
  [sunmiNetwork]: 'PosPrinterModule',
  [labels]: 'PosPrinterModule',
}
export const canPrintHere = (printerType: number) => !plugIns[printerType] || !!plugin(plugIns[printerType])

/** Whether the printer's driver has a plain receipt of its own, for shops that have designed none. */
export const hasPlainReceipt = (type: number) => type === bluetooth || type === handheld

/** Network printers, which can't be reached without their address. */
const inNetwork: number[] = [hanyinNetwork, sunmiNetwork]
export const needsPrinterIp = (type: unknown) => inNetwork.includes(Number(type))

/** Whether the printer is reached by an address: a PC, or a printer in the network. */
export const hasAddress = (type: unknown) => [...inNetwork, service, labels].includes(Number(type))

/** The till's own receipt printer, as the user's settings name it. */
export function tillPrinter({ printerType, posIp }: Pick<PrintConfig, 'printerType' | 'posIp'>) {
  const type = Number(printerType)
  return { printerType: type, ip: (hasAddress(type) && posIp) || '' }
}
