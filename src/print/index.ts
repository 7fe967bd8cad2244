/**
 * Everything that is printed: `PrintExecution` for receipts, `printBill` for bills, `useLabelPrinting` for labels. Each
 * printer is a driver in `drivers/`.
 */
export { allocationPrint } from './bills/allocation'
export { deliveryPrint } from './bills/delivery'
export { otherGoodsPrint } from './bills/otherGoods'
export { transferInPrint } from './bills/transferIn'
export { transferOutPrint, type PrintedBill } from './bills/transferOut'
export { preloadReceiptDesign } from './receipts/tillReceipt'
export { PrintExecution, PrintListExecution, type PrintRequest } from './receipts/PrintExecution'
export { printTopUp, type TopUpRecord } from './receipts/topUpReceipt'
export { counterPapers, type CounterPrintItem } from './receipts/counterItems'
export type { OrderPrintValue } from './receipts/printValues'
export { nameOfPaper, printerTypeName, printerTypeText } from './queue/names'
export {
  clearFailedTasks,
  clearQueue,
  dismissFailedTask,
  dropOldPapers,
  printQueue,
  retryFailedTasks,
  retrySingleFailedTask,
  recoverPapers,
  retryReceipt,
} from './queue/printQueue'
export type { PrintTask } from './queue/task'
export { printBill, type BillToPrint } from './printBill'
export { getPrintConfig, loadPrintConfigs } from './printConfig'
export { choosePrinter, dropPrinter, nameOfPrinter, openBluetooth } from './drivers/bluetooth/connection'
export { printSampleLabels, printSampleReceipt } from './drivers/bluetooth/samples'
export { hasNetworkLabels, printNetworkLabels } from './drivers/networkLabels'
export { hasCashDrawer, openSunmiCashDrawer } from './cashDrawer'
export { loadLabelTemplates } from './labelTemplates'
export { keptPrinters } from './kept'
export type { BluetoothKind } from './keys'
export { printerTypes, canPrintHere, counterPrinterChoices, hasAddress, needsPrinterIp } from './printerTypes'
export { addressRow } from './settings/addressRow'
export { isAddress } from './address'
export { bluetoothPage, useVisit } from './settings/useVisit'
export { default as PrintSettings } from './PrintSettings.vue'
export { useLabelPrinting, type LabelKind, type LabelRow } from './useLabelPrinting'
export { usePrinterReady } from './usePrinterReady'
export { loadReceiptTemplates, type ReceiptTemplate } from './receiptTemplates'
export { getCLodop } from './service/getCLodop'
export type { PrintColumn, PrintColumns, PrintRecord, PrintRow, TemplatePlugin } from './template/columns'
