export interface ReceiptTemplate {
  id: number
  templateName: string
  /** The paper it is made for. */
  templateSize?: string
  isDefault?: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A paper didn't come out. It stands among the failed ones. */
    paperFailed: [{ billCode: string; printerType: number; why: string }]
    /** The Bluetooth page's choice. */
    selectPrinter: [printer: { name: string; deviceId: string }]
    /** The template chooser's. */
    printTemplate: [template: ReceiptTemplate]
  }
}

/** The purpose of a Bluetooth printer: receipts, barcodes, price tags, or the labels of the price inquiry. */
export type BluetoothKind = 'pos' | 'barPrint' | 'pricePrint' | 'printSET'
