import { showError } from '@/api'
import { useLineBatches, type BillLine } from '@/bills/lines'
import { selectBatchResult, type BatchAnswer } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { toast, usePage } from '@/platform'
import { kept } from '@/store'
import type { ScanLine } from './kind'
import { countIn, type Part } from './lines'
import { warehouseOf } from './warehouseOf'
import type { ScanJob } from './scanJob'

/** The batches of goods whose label names none: their pieces are spread over those of the warehouse. */
export function useBatches(job: ScanJob) {
  const t = useBillTexts()
  const page = usePage()
  const lineOf = (skuId: number) => job.lines.value.find((line) => line.skuId === skuId && !line.batchNo)

  const { modifyBatchNo, selectBatch } = useLineBatches({
    t,
    name: () => `scanJob/${job.kind.work}-${job.bill.id}`,
    qtyKey: 'qty',
    batchKey: 'batchNo',
    lines: () => [],
    setting: () => ({
      billType: 0,
      billId: 0,
      ouId: Number(kept.ouId.get()) || 0,
      ...warehouseOf(job.bill),
      isAdd: !job.kind.goesOut,
    }),
    onChange({ skuId, batchNo = '' }) {
      const line = lineOf(skuId)
      if (!line) return
      const parts = job.partsOf(line)
      // If the line needs more pieces, the user may have meant some that aren't scanned yet.
      const isRenamed = parts.every((part) => part.batchNo) && countIn(parts) < job.wantedOf(line)
      const news = isRenamed && t('batchRenamed', '{0} 件都改成了批次 {1}。新的一批请扫完再填', countIn(parts), batchNo)
      job.setBatches(line, (now) => withBatch(now, batchNo)).then(() => news && toast(news), showError)
    },
  })

  /** Assigns this batch to the pieces that have none; if all have one, to all of them. */
  function withBatch(parts: readonly Part[], batchNo: string) {
    const keptParts = parts.some((part) => !part.batchNo) ? parts.filter((part) => part.batchNo) : []
    const count = countIn(parts) - countIn(keptParts)
    const sameBatch = keptParts.find((part) => part.batchNo === batchNo)
    return [
      ...keptParts.filter((part) => part !== sameBatch).map((part) => ({ batchNo: part.batchNo, count: part.count })),
      { batchNo, count: count + (sameBatch?.count ?? 0) },
    ]
  }

  const asBillLine = (line: ScanLine): BillLine => ({
    id: 0,
    skuId: line.skuId,
    skuCode: line.barCode,
    barcode: line.barCode,
    productId: line.productId,
    productCode: line.productCode,
    productName: line.productName,
    specValueName: [line.colorName, line.size].filter(Boolean).join(' / '),
    retailPrice: 0,
    lotMgt: true,
    batchNo: '',
    qty: countIn(job.partsOf(line).filter((part) => !part.batchNo)),
  })

  page.onShow(() =>
    selectBatchResult.take(({ data, modifyItem }: BatchAnswer) => {
      const line = modifyItem && lineOf(modifyItem.skuId)
      if (!line) return
      const chosen = data.map(({ batchNo, nowQty }) => ({ batchNo, count: nowQty, codes: [] }))
      if (countIn(chosen) > job.wantedOf(line)) toast(t(...job.kind.tooMany))
      else job.setBatches(line, () => chosen).catch(showError)
    }),
  )

  return {
    /** How many there are of each batch, where there are several. */
    spread(line: ScanLine) {
      const parts = job.partsOf(line)
      return (
        parts.length > 1 &&
        parts.map(({ batchNo, count }) => `${batchNo || t('withoutBatch', '没有批次')} ×${count}`).join('、')
      )
    },
    /** The batch of a line whose pieces are all of one; empty for any other line. */
    batchOf(line: ScanLine) {
      const [first, second] = job.partsOf(line)
      return second ? '' : (first?.batchNo ?? '')
    },
    enterBatchNo(line: ScanLine, batchNo: string) {
      const parts = job.partsOf(line)
      // Where each of several batches has its pieces already, nobody can tell which ones are meant.
      if (parts.length > 1 && parts.every((part) => part.batchNo))
        return toast(t('severalBatches', '新的一批扫完再填；要改，请点放大镜'))
      return modifyBatchNo(asBillLine(line), batchNo)
    },
    choose: (line: ScanLine) =>
      selectBatch(
        asBillLine(line),
        Object.fromEntries(
          job
            .partsOf(line)
            .filter((part) => part.batchNo)
            .map((part) => [part.batchNo, part.count]),
        ),
        true,
      ),
  }
}
