export interface ReceiptTemplate {
  id: number
  templateName: string
  /** The size of the paper that the template is made for. */
  templateSize?: string
  isDefault?: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A paper wasn't printed, and is now among the failed ones. */
    paperFailed: [{ billCode: string; printerType: number; why: string }]
    /** The printer chosen on the Bluetooth page. */
    selectPrinter: [printer: { name: string; deviceId: string }]
    /** The template chosen on its page. */
    printTemplate: [template: ReceiptTemplate]
  }
}

/** The purpose of a Bluetooth printer: receipts, barcodes, price tags, or the labels of the price inquiry. */
export type BluetoothKind = 'pos' | 'barPrint' | 'pricePrint' | 'printSET'
