import { computed, shallowRef, watch } from 'vue'
import { GET_BUTTON_PERMISSION, grants, type Text } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { PagedList } from '@/components'
import { toast, withLoading } from '@/platform'
import { cachedDataKey } from '../questions/kept'
import type { BatchSetting } from '../questions/keys'
import { billRows, type LinesOfBill } from './billRows'
import { useBillTexts } from '../texts/billTexts'
import type { BillLine, CodesKey, UniqueRecord } from './line'
import { isOfSameSource } from './source'
import { useUniqueCodes, type UniqueCode, type UniqueQuery } from './useUniqueCodes'
import { useLineRows, type LineRow } from './useLineRows'
import { useLineBatches } from './useLineBatches'

/** How a bill asks for the unique codes of a line. */
export interface UniqueSetting extends UniqueQuery {
  /** The field of a line that holds its saved codes: a deletion needs their ids. */
  uniqueListkey: CodesKey
  /** Which codes they are, where a line has two kinds. */
  label?: Text
  /** Receives the function that opens the codes, and decides whether to call it. */
  openValidateFn?: (open: () => void) => void
}

export interface BillLinesProps {
  bill: LinesOfBill
  /** Lines may be deleted, not only changed. */
  canDel?: boolean
  /** The page whose right `DeleteDtl` a deletion needs. */
  deleteRightOf?: string
  /** Names the quantity, where a line shows two. */
  qtyLabel?: string
  /** The number of decimals that quantities may have. */
  decimals?: number
  /** Takes a new quantity into a line, with the amounts that follow from it. */
  setQty?: (line: BillLine, qty: number) => unknown
  /** Deletes a line at once, not with the next save. */
  remove?: (line: BillLine) => unknown
  batchSetting?: BatchSetting
  /** Where the lines keep their batches, if not in `batchNo`. */
  batchKey?: 'batchNo' | 'inBatchNo'
  /**
   * Lines of the same goods, each for another order, may be on several pages of lines, so all are loaded before a typed
   * batch is checked.
   */
  isSpread?: boolean
  uniqueSetting?: UniqueSetting
  /** A field in which lines may hold their codes on the device: then the codes aren't requested. */
  uniqueListKey?: CodesKey
}

interface Tell {
  modify: (change: { row: BillLine; diffQty: number }) => void
  rowDel: (row: BillLine) => void
  save: () => void
}

/** What users do with a bill's lines: marked in place, reported to the page, and sent with the next save. */
export function useBillLines(props: BillLinesProps, tell: Tell) {
  const { bill } = props
  const { qtyKey } = bill.kind
  const { batchKey = 'batchNo' } = props
  const t = useBillTexts()
  const qtyOf = (line: BillLine) => Number(line[qtyKey] || 0)
  const mayChange = () => bill.isModifiable

  function recordChange(row: BillLine, before: number, after: number) {
    const diffQty = FLOAT_CALC.subtract(after, before)
    bill.isDtlModify = true
    bill.totalQty = FLOAT_CALC.add(bill.totalQty, diffQty)
    tell.modify({ row, diffQty })
  }

  function changeQty(line: BillLine, qty: number) {
    if (!mayChange()) return
    const qtyBefore = qtyOf(line)
    if (props.setQty) props.setQty(line, qty)
    else line[qtyKey] = qty
    if (line.rowStatus !== 'add') line.rowStatus = 'upd'
    // `setQty` may have lowered the number to what is allowed: read it again.
    recordChange(line, qtyBefore, qtyOf(line))
  }

  async function delItem(line: BillLine) {
    if (!mayChange() || !props.canDel) return
    if (props.remove) return props.remove(line)
    if (props.deleteRightOf) {
      const rights = await withLoading(t('loading', '加载中'), () => GET_BUTTON_PERMISSION(props.deleteRightOf!))
      const mayDelete = grants(props.deleteRightOf, rights, 'DeleteDtl')
      if (rights && !mayDelete) toast(t('noRightToDelete', '您没有删除权限，请先添加权限在进行操作'))
      if (!mayDelete) return
    }
    // A second tap may have come before the first one was done.
    if (line.rowStatus === 'del') return
    line.rowStatus = 'del'
    recordChange(line, qtyOf(line), 0)
    tell.rowDel(line)
  }

  const batches = useLineBatches({
    t,
    name: () => cachedDataKey(bill),
    qtyKey,
    batchKey,
    lines: () => bill.lines,
    setting: () => props.batchSetting,
    onChange() {
      bill.isDtlModify = true
      tell.save()
    },
  })

  const { uniqueSetting } = props
  const codeList = uniqueSetting && useUniqueCodes(uniqueSetting)
  // After a reload, codes that were taken off are saved or given up.
  watch(
    () => bill.version,
    () => codeList?.forget(),
  )
  /** The line whose codes are open, if it holds them itself. */
  const lineWithCodes = shallowRef<BillLine>()
  const codesOf = (line: BillLine, field?: CodesKey) => (field && line[field]) ?? []

  return {
    ...batches,
    t,
    qtyOf,
    changeQty,
    delItem,
    rows: {
      ...(billRows(bill) as unknown as PagedList<LineRow>),
      items: useLineRows(() => bill.lines) as unknown as PagedList<LineRow>['items'],
    },

    async modifyBatchNo(line: BillLine, batchNo: string) {
      if (props.isSpread) await bill.loadAll?.()
      return batches.modifyBatchNo(line, batchNo)
    },

    /** Opens the warehouse's batches for a line, with what the bill has of each. */
    async chooseBatches(line: BillLine) {
      // The lines are reloaded afterwards, so other changes must be saved first.
      if (bill.isDtlModify) return toast(t('saveChanges', '请先保存修改的明细数据！'))
      await bill.loadAll?.()
      const batchLines = bill.lines
        .filter(isOfSameSource(line))
        .filter((other) => other[batchKey] && other.rowStatus !== 'del')
      return batches.selectBatch(line, Object.fromEntries(batchLines.map((other) => [other[batchKey], qtyOf(other)])))
    },

    uniqueModalData: computed(() =>
      lineWithCodes.value ? codesOf(lineWithCodes.value, props.uniqueListKey) : (codeList?.codes ?? []),
    ),
    uniqueModalLoading: computed(() => !lineWithCodes.value && !!codeList?.loading),
    async uniqueModalLoadData(line: BillLine) {
      lineWithCodes.value = props.uniqueListKey && Array.isArray(line[props.uniqueListKey]) ? line : undefined
      if (!lineWithCodes.value) await codeList?.load(line.skuCode)
    },
    uniqueModalLoadMore: () => (lineWithCodes.value ? undefined : codeList?.loadMore()),

    async delUnique(line: BillLine, unique: UniqueCode | string) {
      if (!mayChange()) return
      const { id, productUniqueCode: code } =
        typeof unique === 'string' ? { id: undefined, productUniqueCode: unique } : unique
      const isIt = (record: UniqueRecord) => record.productUniqueCode === code
      // A line may have come with only some of its codes; the list then knows the id.
      const records = [{ id }, ...codesOf(line, uniqueSetting?.uniqueListkey).filter(isIt)]
      const ids = new Set(records.flatMap((record) => record.id || []))
      for (const gone of ids) bill.delUniqueIdData.push({ id: gone })
      // The service may list codes without their ids.
      if (!ids.size && !lineWithCodes.value) bill.delUniqueIdData.push({ skuId: line.skuId, productUniqueCode: code })
      changeQty(line, Math.max(qtyOf(line) - 1, 0))
      if (lineWithCodes.value)
        line[props.uniqueListKey!] = codesOf(line, props.uniqueListKey).filter((record) => !isIt(record))
      else await codeList?.remove(code)
    },
  }
}
