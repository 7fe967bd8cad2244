import { transferRecord, type Bill } from '@/bills/bill'
import {
  askToRecount,
  newPieces,
  retailPriceHandler,
  useEntries,
  usePipeline,
  useSource,
  withoutCodes,
} from '@/bills/goods'
import { asLoaded, removeQuantities, uniqueEntries, type BillLine, type UniqueSetting } from '@/bills/lines'
import { events, toast } from '@/platform'
import { uniqueModeIn, type RfidRow } from '@/scan'
import { receiptCodesCall } from './assumed'
import { spreadOverBatches, areReceiptsCounted, scanVerdict, withInQty, type ArrivedLine } from './receiving'
import { billType, transferReceipt, type ReceiptHeader } from './transferReceipt'

/** The number of goods whose codes are requested in parallel. */
const rowsAtOnce = 6

/** How goods are received: by scan, by RFID, or as batches of a line. */
export function useArrivals(bill: Bill<ReceiptHeader>) {
  const { handleSave, saveFirst } = usePipeline(bill)
  const KC0011 = () => bill.parameters.values.KC0011
  async function sentQty(skuCode: string) {
    const question = { id: bill.id, type: 3, isMoveIn: true, productOrSku: skuCode, maxResultCount: 99 } as const
    const lines = bill.lines.length < bill.totalCount ? (await transferRecord.lines(question)).items : bill.lines
    return lines.reduce((sum, line) => sum + (line.skuCode === skuCode ? Number(line.outQty || 0) : 0), 0)
  }
  /**
   * By SKU: the codes of the pieces that were sent. Some may have been typed as a quantity alone, so that any code may be one
   * of them.
   */
  const sentPieces = new Map<string, Promise<{ codes: Set<string>; haveAll: boolean }>>()
  async function askForPieces(skuCode: string) {
    const codes = await transferRecord.codes(bill.id, skuCode)
    // Codes can only be missing where the chain lets such goods be typed.
    const haveAll = uniqueModeIn(bill.parameters.values) === 'whole' || codes.size >= (await sentQty(skuCode))
    return { codes, haveAll }
  }
  function wasSent(skuCode: string, code: string) {
    const skuPieces = sentPieces.get(skuCode) ?? askForPieces(skuCode)
    sentPieces.set(skuCode, skuPieces)
    skuPieces.catch(() => sentPieces.delete(skuCode))
    return skuPieces.then(({ codes, haveAll }) => !haveAll || codes.has(code))
  }

  /** An RFID reader also reads pieces on the shelves. With one of them, the back end would refuse all that have arrived. */
  async function withoutUnsent(rows: RfidRow[]) {
    const unsent = new Set<string>()
    const collectUnsent = ({ skuCode, productUniqueCode }: RfidRow) =>
      productUniqueCode.map(async (code) => !(await wasSent(skuCode, code)) && unsent.add(code))
    for (let at = 0; at < rows.length; at += rowsAtOnce)
      await Promise.all(rows.slice(at, at + rowsAtOnce).flatMap(collectUnsent))
    if (unsent.size) toast(bill.t('tagsNotSent', '{0} 个标签不在调出单中，没有计入', unsent.size))
    return withoutCodes(rows, unsent)
  }

  const unread = () => bill.t('sentQtyUnknown', '没有读到调出数量，请再扫一次')
  /** The pieces that were sent and have not been received yet. */
  const source = useSource(bill, {
    billType,
    billCode: () => bill.header.billCode,
    verdict: (question, open) => scanVerdict(question, open, KC0011(), bill.t),
    unread,
  })

  /** The pieces and their codes join the lines with which they were sent. */
  function receive(rows: { qty: number; batchNo?: string; uniqueCodes?: string[] }[], areScans = false) {
    const add = rows.map((row) =>
      withInQty(
        { ...(row as ArrivedLine), moveInoutId: bill.id, inBatchNo: row.batchNo, batchNo: '' },
        Number(row.qty),
      ),
    )
    return bill.saveData({ add, uniqueAdd: uniqueEntries(add, bill.id, { outQty: 0, inQty: 1 }), areScans })
  }

  /**
   * Lines of the same goods that the page hasn't loaded yet. Without them, pieces of their batches would get a new line, and
   * count twice.
   */
  async function unseenLines({ skuId, barcode }: BillLine) {
    if (bill.lines.length >= bill.totalCount) return []
    const question = { id: bill.id, type: 3, isMoveIn: true, productOrSku: barcode, maxResultCount: 99 } as const
    const { items } = await transferRecord.lines(question)
    const isSeen = (line: BillLine) => bill.lines.some(({ id }) => id === line.id)
    return asLoaded(
      bill.kind,
      items.filter((line) => line.skuId === skuId && !isSeen(line)),
    )
  }

  const entries = useEntries(bill, {
    async fastConfirm(rows) {
      await retailPriceHandler({ ouId: bill.header.outOuId, key: 'inRetailPrice' }, rows)
      const pieces = rows.map((row) => ({ ...row, uniqueCodes: row.productUniqueCode }))
      return () => receive(pieces, true)
    },
    async rfidConfirm(rows) {
      const sent = await withoutUnsent(rows)
      const pieces = sent.length ? await newPieces(sent, bill.header.billCode, billType) : []
      // The tags stay on their page until the receipt has them: nobody reads a full box twice for a lost connection.
      return async () => (!pieces.length || (await receive(pieces))) && events.emit('fastSaveEnd')
    },
    async batchConfirm({ data, modifyItem }) {
      if (!modifyItem) return false
      const line = modifyItem as BillLine
      const changes = spreadOverBatches(line, data, bill.lines, await unseenLines(line))
      return () => bill.saveData(changes)
    },
    async scanValidater(question) {
      const { skuCode, productUniqueCode } = question
      // If this threw, the scan page would hold this code, and all codes after it, for 20 s.
      const isSent = !productUniqueCode || (await wasSent(skuCode, productUniqueCode).catch(() => undefined))
      if (isSent === undefined) return { isSuccess: false, failedMsg: unread() }
      if (!isSent) return { isSuccess: false, failedMsg: bill.t('codeNotSent', '不在调出单中：{0}', productUniqueCode) }
      return source.validate(question)
    },
    getDtlQty: (row) => transferRecord.savedQty(bill.id, row, { isMoveIn: true }),
  })

  /** The goods have arrived in batches that the sending warehouse knows. */
  const batchSetting = () => ({
    billType,
    billId: bill.id,
    stockId: bill.header.outStockId,
    stockName: bill.header.outStockName,
    ouId: bill.header.outOuId,
    ouName: bill.header.outOuName,
    isAdd: false,
  })

  /**
   * Asks whether to count a full receipt again from 0 or, where more may arrive than was sent, to add pieces. Returns whether
   * to go on.
   */
  async function mayArrive() {
    const isFull = bill.totalQty > 0 && bill.totalQty >= (bill.totals.outQty ?? 0)
    if (!isFull) return saveFirst()
    // A receipt that was only filled with the sent quantities isn't counted yet. New pieces would be added to these quantities.
    const mayAdd = !areReceiptsCounted(KC0011()) && !transferReceipt.isUnclaimed!(bill.header)
    const clear = () => removeQuantities(bill, (method) => `InvMoveInManagement/${method}`)
    return askToRecount(bill, async () => (await saveFirst()) && clear(), mayAdd ? saveFirst : undefined)
  }

  const codesOf = (isMoveIn: boolean) => ({
    searchKey: 'productOrSku',
    url: receiptCodesCall.url,
    params: () => ({ id: bill.id, type: 3, isMoveIn }),
  })

  return {
    handleSave,
    batchSetting,
    outCodes: codesOf(false),
    inCodes: {
      ...codesOf(true),
      label: ['transferIn', '调入'],
      uniqueListkey: receiptCodesCall.uniqueListkey,
    } satisfies UniqueSetting,

    async openScanPage() {
      if (!(await mayArrive()) || !(await source.load())) return
      const { outOuId, inOuId } = bill.header
      await entries.openScanPage({
        outOuId,
        inOuId,
        inventoryStatus: [1, 2, 3, 4],
        hasUnique: true,
        uniqueByMode: true,
        batchConfig: batchSetting(),
        isScanValite: true,
        showDtlQtyIsShow: !!bill.id,
        isCachingData: true,
        isCombinedProduct: true,
        isServiceProduct: true,
        isRecordableQty: areReceiptsCounted(KC0011()),
      })
    },

    async openRfidScan() {
      if (!bill.isModifiable || !(await entries.mayReadRfid()) || !(await mayArrive())) return
      await entries.openRfidScan({ billCode: bill.header.billCode!, billType: 2, emitKey: 'rfidSave' })
    },
  }
}
