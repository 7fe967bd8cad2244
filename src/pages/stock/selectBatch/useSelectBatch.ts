import { ref, shallowRef } from 'vue'
import { call, rowsFrom } from '@/api'
import { selectBatch, selectBatchResult, type SelectBatch } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { tellFailure } from '@/components'
import { batchesOnDevice, isDownloaded, onlineOrLocal } from '@/localdb'
import { device, dialogs, events, toast, usePage } from '@/platform'
import {
  answerOf,
  assigned,
  choose,
  fillNewBatch,
  isOtherLine,
  uncountedBatches,
  rowsOf,
  type BatchRow,
  type KnownBatch,
} from './batchRows'

async function loadBatches(request: SelectBatch): Promise<KnownBatch[]> {
  const { skuId, stockId, ouId, listedOuId = ouId, billId = 0, billType = 0, isZoning = false, offline } = request
  const body = {
    ouId: listedOuId,
    stockId,
    skuId,
    billId,
    billType,
    batchNo: '',
    sorting: '',
    isZoning,
    isApp: true,
    skipCount: 0,
    maxResultCount: 10_000,
  }
  const loadOnline = async (quiet: boolean) =>
    rowsFrom<KnownBatch>(
      await call.post('inventoryPort', 'InvBatchExpirationManagement/PagingBatchForComponent', body, { quiet }),
    )
  if (!offline) return loadOnline(false)
  return onlineOrLocal<KnownBatch[]>(
    () => loadOnline(true),
    () => batchesOnDevice(skuId, request),
    async (found) => found.length > 0 && (await isDownloaded('batchRecord')),
  )
}

export function useSelectBatch() {
  const { query, stack, openWith } = usePage()
  const t = useBillTexts()
  // Read only once: the page that makes a batch gets its request in the same record.
  const request = selectBatch.get()
  const rows = ref<BatchRow[]>([])
  const isTouched = ref(false)
  const typed = useTyped({
    about: () => request && `${request.cachedDataKey}/${request.locationCode ?? ''}/${request.skuId}`,
    held: () => (isTouched.value ? rows.value : undefined),
    t,
    question: false,
  })
  const isReady = ref(false)
  const failure = shallowRef<unknown>()

  /** Loads the batches; what was entered stays. */
  async function load() {
    if (!request) return
    isReady.value = false
    failure.value = undefined
    try {
      const loadedRows = rowsOf(await loadBatches(request), request)
      const storedRows = await typed.resume()
      const enteredByBatchNo = new Map((storedRows ?? rows.value).map((row) => [row.batch.batchNo, row]))
      rows.value = loadedRows.map((row) => ({
        ...row,
        ...enteredByBatchNo.get(row.batch.batchNo),
        batch: row.batch,
      }))
      isReady.value = true
    } catch (error) {
      failure.value = error
      tellFailure(error)
    }
  }
  void load()

  let isMaking = false
  events.on('batchAddSuccess', async ({ batchNo }) => {
    if (!isMaking) return
    isMaking = false
    await load()
    const newRow = rows.value.find((row) => row.batch.batchNo === batchNo)
    if (newRow && !newRow.chosen) fillNewBatch(newRow, rows.value, request!)
    isTouched.value = true
  })

  return {
    t,
    request,
    rows,
    isReady,
    failure,
    load,
    leastOf: (row: BatchRow) => (row.chosen && isOtherLine(row, request!) ? 10 ** -(request!.decimals ?? 0) : 0),
    toggle(row: BatchRow) {
      choose(row, rows.value, request!)
      isTouched.value = true
    },
    setQty(row: BatchRow, qty: number) {
      isTouched.value = true
      row.nowQty = qty
      row.chosen = qty > 0 || (row.chosen && !!request?.canQtyZero)
    },

    async addBatch() {
      if (request!.offline && !device.online)
        return toast(t('PleaseMaintainItInBatchManagement', '批次不存在, 请到批次管理中维护!'))
      isMaking = true
      await openWith(selectBatch, { ...request!, batchNo: '' }, '/pages/inv/addBatch/addBatch')
    },

    async finish() {
      const answer = answerOf(rows.value, request!)
      if (!answer.data.length) return toast(t('selectBatchFirst', '请先选择批次'))
      if (!request!.canQtyZero && answer.data.some((batch) => !batch.nowQty))
        return toast(t('batchNeedsQty', '请填写所选批次的数量'))
      const { lineQty = 0, checkCurrentOnly } = request!
      const surplusQty = FLOAT_CALC.subtract(assigned(rows.value), lineQty)
      // A count may find more pieces, but a bill's line was only to be spread over batches.
      const confirmSurplus = () =>
        dialogs.confirm({
          content: t('morePiecesInBatches', '所选批次共 {0} 件，比原来的 {1} 件多。', assigned(rows.value), lineQty),
          confirmText: t('addPieces', '增加 {0} 件', surplusQty),
          cancelText: t('goOnChoosing', '继续选择'),
        })
      if (lineQty && surplusQty > 0 && !checkCurrentOnly && !(await confirmSurplus())) return
      const unassignedQty = FLOAT_CALC.subtract(lineQty, assigned(rows.value))
      if (
        unassignedQty > 0 &&
        !(await dialogs.confirm({
          content: t('piecesWithoutBatch', '还有 {0} 件没有选择批次，确定后它们会从单据中减去。', unassignedQty),
          confirmText: t('takePiecesOff', '减去 {0} 件', unassignedQty),
          cancelText: t('goOnChoosing', '继续选择'),
        }))
      )
        return
      const { emptied, unknown } = uncountedBatches(rows.value, request!)
      if (unknown.length) {
        const names = unknown.map(({ batch }) => batch.batchNo).join('、')
        // The remaining pieces may simply not have been found yet.
        const areEmpty = await dialogs.choose({
          content: t('batchesNotFound', '账上还有批次 {0}，这里没有盘到。', names),
          confirmText: t('countAsNone', '记为 0'),
          cancelText: t('leaveUnchanged', '不改'),
        })
        if (areEmpty === undefined) return
        if (areEmpty) emptied.push(...unknown)
      }
      const counted = emptied.map((row) => ({ ...row, chosen: true, nowQty: 0 }))
      answer.data.push(...answerOf(counted, request!).data)
      const isEvent = query.text('isEmit') === 'true'
      if (!isEvent) selectBatchResult.set(answer)
      await stack.back()
      if (isEvent) events.emit('selectBatchResult', answer)
    },
  }
}
