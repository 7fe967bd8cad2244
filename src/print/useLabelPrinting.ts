import { ref } from 'vue'
import { call, showError } from '@/api'
import { dialogs, pageAddress, toast, usePage, wording } from '@/platform'
import { buildLabel, labelDesign, notSentText, printGoodsLabels } from './drivers/bluetooth/labels'
import { keptPrinters } from './kept'
import type { BluetoothKind } from './keys'

/** The kinds of labels: the printer that has their paper, and their type in the back end's print log. */
const kinds = {
  barCode: { printer: 'barPrint', type: 1 },
  pricetag: { printer: 'pricePrint', type: 2 },
  printSET: { printer: 'printSET', type: 2 },
} satisfies Record<string, { printer: BluetoothKind; type: number }>
export type LabelKind = keyof typeof kinds

/** One kind of goods, and its number of labels. The design may use any other field of `data`. */
export interface LabelRow {
  data: { barcode: string; productCode: string; productName: string } & Record<string, unknown>
  qty: number
}

/** Goods labels on the Bluetooth printer that somebody has chosen for their kind. */
export function useLabelPrinting(kind: LabelKind) {
  const { stack, onShow } = usePage()
  const { printer, type } = kinds[kind]
  const deviceName = ref('')
  onShow(() => void (deviceName.value = keptPrinters[printer].deviceName.get() ?? ''))
  /** "3/20" while the third of twenty rows is being printed. */
  const progress = ref('')

  async function print(templateId: number, rows: LabelRow[]) {
    if (!keptPrinters[printer].deviceId.get()) {
      toast('请先连接蓝牙打印机')
      return []
    }
    const design = await labelDesign(templateId)
    const labels = rows.map(({ data, qty }) => buildLabel(design, data, qty))
    const sentIndexes = await printGoodsLabels(printer, labels, {
      every: 3000,
      linger: 4000,
      progress: (done) => (progress.value = `${done + 1}/${rows.length}`),
    })
    const printedRows = sentIndexes.map((index) => rows[index])
    const log = printedRows.map(({ data: { barcode, productCode, productName }, qty }) => ({
      barcode,
      productCode,
      productName,
      printQty: qty,
      type,
    }))
    if (log.length) call.post('basicPort', 'PrintTemplateManagement/SaveBarcodePrintLog', log).catch(showError)
    const missing = rows.filter((_row, index) => !sentIndexes.includes(index)).map(({ data }) => data.productName)
    if (missing.length)
      await dialogs.alert(['labelsMissing', '{0}。没有打印：{1}', wording.value(notSentText), missing.join('、')])
    else toast('打印完成', { icon: 'success' })
    return printedRows
  }

  return {
    deviceName,
    progress,
    choosePrinter: () => stack.open(pageAddress('/pages/Buyer/blueTooth/blueTooth', { printerType: printer })),
    /** Returns the rows whose labels were sent. A second tap doesn't print anything twice. */
    async pickUpOnce(templateId: number, rows: LabelRow[]): Promise<LabelRow[]> {
      if (progress.value) return []
      progress.value = `1/${rows.length}`
      try {
        return await print(templateId, rows)
      } catch (error) {
        showError(error, notSentText)
        return []
      } finally {
        progress.value = ''
      }
    },
  }
}
