import type { Driver, PrintTask } from '../queue/task'

interface Way {
  /** Papers of one lane come out one after the other; without one, each address has its own. */
  lane?: string
  driver: () => Promise<Driver>
}

const receipt: Way = {
  lane: 'PosPrinterModule',
  driver: () => import('./posPrinter/print').then((module) => module.printReceipt),
}
const label: Way = {
  lane: 'PosPrinterModule',
  driver: () => import('./posPrinter/labels').then((module) => module.printLabels),
}

/** The ways onto paper, by printer type. */
const ways: Record<number, Way> = {
  2: {
    lane: 'Bluetooth',
    driver: () => import('./bluetooth/print').then((module) => module.BluetoothPrintingEntrance),
  },
  3: { lane: 'LcPrinter', driver: () => import('./handheld').then((module) => module.PDAPOSPrinting) },
  4: { driver: () => import('../receipts/POSPrinting').then((module) => module.printOnPc) },
  5: {
    lane: 'CSNPrinterModule',
    driver: () => import('./allInOne').then((module) => module.DynamicTemplateMaybellineDefaultPrinting),
  },
  6: {
    lane: 'PadPrinterModule',
    driver: () => import('./usb').then((module) => module.DynamicTemplateUSBBeCurrentDefaultPrinting),
  },
  7: receipt,
  8: receipt,
  9: receipt,
  10: receipt,
  11: label,
}

export const hasDriver = (printerType: number) => printerType in ways
export const laneOf = ({ printerType, ip }: Pick<PrintTask, 'printerType' | 'ip'>) => ways[printerType].lane ?? ip
export const driverOf = ({ printerType }: Pick<PrintTask, 'printerType'>) => ways[printerType].driver()
