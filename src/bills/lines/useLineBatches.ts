import { call, showError, type Translate } from '@/api'
import { FLOAT_CALC, patch } from '@/common'
import { batchesOnDevice, onlineOrLocal } from '@/localdb'
import { device, dialogs, events, toast, usePage, withLoading } from '@/platform'
import { selectBatch } from '../questions/kept'
import type { BatchSetting, SelectBatch } from '../questions/keys'
import type { BillLine, QtyKey } from './line'
import { isOfSameSource } from './source'

interface BatchCheck {
  /** The warehouse has this batch of the SKU. */
  isParticipateBatch: boolean
  /** The bill has a line of it already. */
  isBatchHave: boolean
  productionDate?: string
  expirationDate?: string
}

interface Surroundings {
  t: Translate
  /** Identifies the bill, or whatever else has these lines: batches are chosen for it only. */
  name: () => string
  qtyKey: QtyKey
  /** Where a line keeps its batch. */
  batchKey: 'batchNo' | 'inBatchNo'
  lines: () => BillLine[]
  setting: () => BatchSetting | undefined
  /** Called when a line was marked as changed and must be saved. */
  onChange: (line: BillLine) => void
}

/** Another line has the batch. A user who has found more pieces of it might think that they are counted already. */
export const tellBatchIsThere = (t: Translate) =>
  dialogs.alert({
    title: t('CodeRuleList15', '提示'),
    content: [
      t('detailsAlreadyExist1', '明细已存在此数据和批次，请重新输入查询！'),
      t('sameBatchAdds', '同一批次：点放大镜加上去。'),
    ].join('\n'),
  })

/** The batches of a bill's lines: typed, chosen from the warehouse's, or made. */
export function useLineBatches({ t, name, qtyKey, batchKey, lines, setting, onChange }: Surroundings) {
  const { openWith, onShow } = usePage()
  /** The line whose batch is being made. */
  let waitingLine: BillLine | undefined

  const requestFor = (line: BillLine, fields: Partial<SelectBatch> = {}): SelectBatch => ({
    cachedDataKey: name(),
    skuId: line.skuId,
    skuName: line.skuCode,
    skuCode: line.skuCode,
    productName: line.productName,
    batchNo: line[batchKey] ?? '',
    productionDate: '',
    expirationTime: '',
    status: 1,
    validityMgt: line.validityMgt,
    validDays: line.validDays,
    canQtyZero: false,
    nowQty: Number(line[qtyKey] ?? 0),
    modifyItem: line,
    ...fields,
    ...setting(),
  })

  /** The bill's lines of a SKU that have a batch. */
  const linesInBatches = ({ skuId }: BillLine) =>
    lines().filter((other) => other.skuId === skuId && other[batchKey] && other.rowStatus !== 'del')

  /**
   * The back end names one line for each batch. If that line belongs to another order, this returns the present order's
   * line in the batch, or 0.
   */
  function ownLines(line: BillLine) {
    const inBatches = linesInBatches(line)
    const sameSourceLines = inBatches.filter(isOfSameSource(line))
    const otherLines = inBatches.filter((other) => !sameSourceLines.includes(other))
    return Object.fromEntries(
      otherLines.map((other) => [
        other.id,
        sameSourceLines.find((each) => each[batchKey] === other[batchKey])?.id ?? 0,
      ]),
    )
  }

  async function check(line: BillLine, batchNo: string): Promise<BatchCheck> {
    const { billType: type, billId: id, stockId, billCode, offline } = setting()!
    const { skuId } = line
    const othersInBatch = linesInBatches(line).filter((other) => other !== line && other[batchKey] === batchNo)
    const checkOnline = (quiet = false) =>
      call.post<BatchCheck>(
        'inventoryPort',
        'InvBatchExpirationManagement/IsSkuParticipateBatch',
        { skuId, batchNo, type, id, stockId },
        { quiet },
      )
    if (!offline) {
      const reply = await checkOnline()
      // The back end may mean a line from another order, which may have the same batch.
      const isOthers = othersInBatch.length > 0 && !othersInBatch.some(isOfSameSource(line))
      return { ...reply, isBatchHave: reply.isBatchHave && !isOthers }
    }
    // An offline bill has the lines that are on the device, whatever has been sent to the back end.
    const isBatchHave = othersInBatch.length > 0
    async function checkOnDevice(): Promise<BatchCheck> {
      const known = (await batchesOnDevice(skuId, { billCode })).find((batch) => batch.batchNo === batchNo)
      return { ...known, isParticipateBatch: !!known, isBatchHave }
    }
    const batchCheck = await onlineOrLocal(
      () => checkOnline(true),
      checkOnDevice,
      ({ isParticipateBatch }) => isParticipateBatch,
    )
    return { ...batchCheck, isBatchHave }
  }

  function setBatch(
    line: BillLine,
    batchNo: string,
    { productionDate = '', expirationDate = '' }: Partial<BatchCheck>,
  ) {
    // Wholesale lines call the last day `validDay`.
    const days = { productionDate, expirationDate, validDay: expirationDate }
    patch(line, { [batchKey]: batchNo, ...days, rowStatus: 'upd' })
    onChange(line)
  }

  events.on('batchAddSuccess', ({ batchNo, expirationTime, productionDate }) => {
    const line = waitingLine
    waitingLine = undefined
    if (line) setBatch(line, batchNo, { productionDate, expirationDate: expirationTime })
  })
  // If the user comes back without a new batch, forget the line that waits for it, or that line would get the next new
  // batch. The event comes just after the page is shown.
  onShow(() => {
    const line = waitingLine
    if (line) setTimeout(() => waitingLine === line && (waitingLine = undefined))
  })

  return {
    /**
     * Called when the user has typed a batch number for a line. The line keeps its old batch if another line from the
     * same source has the typed one, or if that doesn't exist and isn't created.
     */
    async modifyBatchNo(line: BillLine, batchNo: string) {
      let batchCheck: BatchCheck
      try {
        batchCheck = await withLoading(t('loading', '加载中'), () => check(line, batchNo))
      } catch (error) {
        return showError(error)
      }
      if (batchCheck.isParticipateBatch && batchCheck.isBatchHave) {
        return tellBatchIsThere(t)
      }
      if (batchCheck.isParticipateBatch) return setBatch(line, batchNo, batchCheck)
      const { isAdd, offline } = setting()!
      if (!isAdd) return toast(t('PleaseMaintainItInBatchManagement', '批次不存在, 请到批次管理中维护！'))
      if (offline && !device.online)
        return toast(t('PleaseMaintainItInBatchManagement', '批次不存在, 请到批次管理中维护!'))
      waitingLine = line
      await openWith(selectBatch, requestFor(line, { batchNo }), '/pages/inv/addBatch/addBatch')
    },

    /** Opens the warehouse's batches for a line. The choice comes back to the page, as `selectBatchResult`. */
    async selectBatch(line: BillLine, batchNoMap: Record<string, number>, checkCurrentOnly = false) {
      if (!line.lotMgt) return
      const batchNo = line[batchKey]
      // For goods that have arrived and aren't counted yet, use the quantity that was sent.
      const ownQty = batchNo && batchNo in batchNoMap ? 0 : Number(line[qtyKey] || line.outQty || 0)
      const linesWithoutBatch = setting()?.replacesAll
        ? lines().filter(
            (other) => other !== line && isOfSameSource(line)(other) && !other[batchKey] && other.rowStatus !== 'del',
          )
        : []
      const qtyOf = (other: BillLine) => Number(other[qtyKey] || 0)
      const lineQty = [ownQty, ...Object.values(batchNoMap), ...linesWithoutBatch.map(qtyOf)].reduce((sum, qty) =>
        FLOAT_CALC.add(sum, qty),
      )
      await openWith(
        selectBatch,
        requestFor(line, { batchNoMap, checkCurrentOnly, lineQty, ownLines: ownLines(line) }),
        '/pages/inv/selectBatch/selectBatch',
      )
    },
  }
}
