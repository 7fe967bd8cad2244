import { printerTypes, type OfEachPrinter } from '../printerTypes'
import type { Driver, PrintTask } from '../queue/task'

interface Way {
  /**
   * Papers with the same lane are printed one after the other. Without a lane, this holds for the papers with the same
   * address.
   */
  lane?: string
  driver: () => Promise<Driver>
}

const receipt: Way = {
  lane: 'PosPrinterModule',
  driver: () => import('./posPrinter/print').then((module) => module.printReceipt),
}
const label: Way = {
  lane: 'PosPrinterModule',
  driver: () => import('./posPrinter/labels').then((module) => module.printOrderLabels),
}

/** The drivers by printer type. */
const ways: OfEachPrinter<Way> = {
  [printerTypes.bluetooth]: {
    lane: 'Bluetooth',
    driver: () => import('./bluetooth/print').then((module) => module.BluetoothPrintingEntrance),
  },
  [printerTypes.handheld]: {
    lane: 'LcPrinter',
    driver: () => import('./handheld').then((module) => module.PDAPOSPrinting),
  },
  [printerTypes.service]: { driver: () => import('../receipts/POSPrinting').then((module) => module.printOnPc) },
  [printerTypes.allInOne]: {
    lane: 'CSNPrinterModule',
    driver: () => import('./allInOne').then((module) => module.DynamicTemplateMaybellineDefaultPrinting),
  },
  [printerTypes.usb]: {
    lane: 'PadPrinterModule',
    driver: () => import('./usb').then((module) => module.DynamicTemplateUSBBeCurrentDefaultPrinting),
  },
  [printerTypes.builtIn]: receipt,
  [printerTypes.hanyinNetwork]: receipt,
  [printerTypes.hanyinUsb]: receipt,
  [printerTypes.sunmiNetwork]: receipt,
  [printerTypes.labels]: label,
}

export const hasDriver = (printerType: number) => printerType in ways
export const laneOf = ({ printerType, ip }: Pick<PrintTask, 'printerType' | 'ip'>) => ways[printerType].lane ?? ip
export const driverOf = ({ printerType }: Pick<PrintTask, 'printerType'>) => ways[printerType].driver()
