import { computed, ref, shallowRef } from 'vue'
import { call, rowWith, showError, useTexts, withLists } from '@/api'
import { findGoods, goodsName, loadEmployee, purposeName, storageNames, type DeviceUser } from '@/backRoom'
import { isSame, refreshSet, useTyped } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { playSound, useCodes, type CodeAnswer } from '@/scan'
import {
  lineKey,
  linesOf,
  lineToPrepare,
  mayPrepare,
  preparedOf,
  refusals,
  type MoveRecord,
  type Prepared,
} from './record'

/** Counts the goods of one record, piece by piece, and tells the back end when they are ready. */
export function useRecord() {
  const page = usePage()
  const t = useTexts('storeBackWarehouseManagementShopTools')
  const tooMany = (code: string): CodeAnswer => ({
    sound: 'shortage',
    title: t('tooManyScanned', '超出数量'),
    note: code,
    isRefused: true,
  })
  const dataId = page.query.number('id')
  const record = ref<MoveRecord>()
  const device = shallowRef<DeviceUser>()
  const failure = shallowRef<unknown>()
  /** The pieces that were prepared when the record was loaded or confirmed. */
  const knownPieces = shallowRef<Prepared>({})
  /** The pieces that were sent last: the back end may hold them, though its answer got lost. */
  let sentPieces: Prepared | undefined
  const isCounted = computed(() => !!record.value && !isSame(preparedOf(record.value), knownPieces.value))
  const typed = useTyped({
    about: 'address',
    held: () => (isCounted.value ? { known: knownPieces.value, prepared: preparedOf(record.value!) } : undefined),
  })

  async function fetchRecord() {
    const answer = await call.get<MoveRecord>('inventoryPort', 'InvMoveRecordManagment/Get', { id: dataId })
    const loadedRecord = withLists(answer, 'dtls')
    for (const line of loadedRecord.dtls)
      patch(line, { qty: Number(line.qty ?? 0), stockUpQty: Number(line.stockUpQty ?? 0) })
    return loadedRecord
  }

  function show(loadedRecord: MoveRecord) {
    for (const line of loadedRecord.dtls)
      patch(line, { currentskuSroragesStr: storageNames(line), statusName: purposeName(line.status) })
    knownPieces.value = preparedOf(loadedRecord)
    record.value = loadedRecord
  }

  /** Shows the record as it is now. Counts from this device are kept where nobody else has changed the line. */
  function showBeside(loadedRecord: MoveRecord, ownPieces: Prepared, piecesBefore: Prepared) {
    show(loadedRecord)
    for (const [place, line] of record.value!.dtls.entries()) {
      const key = lineKey(line, place)
      if (line.stockUpQty === piecesBefore[key]) line.stockUpQty = ownPieces[key] ?? line.stockUpQty
    }
  }

  /** Scanned codes that are still being looked up are counted first. Only then `isWanted` is asked. */
  async function loadData(isWanted = () => true) {
    failure.value = undefined
    try {
      await codes.alone(async () => {
        if (!isWanted()) return
        await withLoading(t('loading', '加载中'), async () => {
          const [loadedRecord, user] = await Promise.all([fetchRecord(), device.value ?? loadEmployee()])
          device.value = user
          const entries = await typed.resume()
          if (entries) showBeside(loadedRecord, entries.prepared, entries.known)
          else show(loadedRecord)
        })
      })
    } catch (error) {
      // A record that is already on the screen stays there.
      if (record.value) return showError(error)
      failure.value = error
      tellFailure(error)
    }
  }

  const refusal = (what: keyof typeof refusals) =>
    record.value && !mayPrepare(record.value, device.value) ? t(...refusals[what][record.value.moveType]) : undefined

  const isListed = (code: string, skuId?: number) => linesOf(record.value?.dtls ?? [], code, skuId).length > 0

  /** Why the record refuses a code. It is asked before the goods are looked up, and again afterwards. */
  function faultOf(code: string, skuId?: number): CodeAnswer | undefined {
    const lines = record.value?.dtls ?? []
    if (!isListed(code, skuId)) return { sound: 'error', title: t('wrongBarcode', '条码错误'), note: code }
    if (!lineToPrepare(lines, code, skuId)) return tooMany(code)
    const refusalText = refusal('scan')
    return refusalText ? { sound: 'error', title: refusalText, note: code } : undefined
  }

  const codes = useCodes({
    async lookUp(code) {
      // A piece that is scanned while the record loads is looked up afterwards.
      await firstLoad
      return isListed(code) && faultOf(code)
        ? []
        : (await findGoods({ stockId: device.value!.stockId, BarCode: code })).items
    },
    take(items, label): CodeAnswer {
      // The record has the goods' own barcode, but the shoes in a box may only carry the maker's.
      const { barcode: code, skuId } = !isListed(label) && items.length === 1 ? items[0] : { barcode: label }
      const fault = faultOf(code, skuId)
      if (fault) return fault
      const goods = rowWith(items, 'barcode', code) ?? items.at(0)
      if (!goods) return { sound: 'error', title: t('goodsNotFound', '没有找到该商品'), note: code }
      const line = lineToPrepare(record.value!.dtls, code, skuId)!
      line.stockUpQty += 1
      return {
        sound: 'success',
        title: `${goodsName(goods)} ${goods.specValueName ?? ''}`,
        note: `${code} · ${purposeName(line.status, t)}`,
        count: line.stockUpQty,
      }
    },
  })

  /** Sends what was counted, unless a colleague has been faster, whose pieces must not be overwritten. */
  async function submitData() {
    const currentRecord = await fetchRecord()
    const currentPieces = preparedOf(currentRecord)
    if (!isSame(currentPieces, knownPieces.value) && !(sentPieces && isSame(currentPieces, sentPieces))) {
      showBeside(currentRecord, preparedOf(record.value!), knownPieces.value)
      return false
    }
    const { dtls } = record.value!
    sentPieces = preparedOf(record.value!)
    await call.put('inventoryPort', 'InvMoveRecordManagment/UpdateMoveRecord', {
      ...currentRecord,
      dtls,
      moveRecordDtlList: dtls,
    })
    knownPieces.value = sentPieces
    return true
  }

  let firstLoad: Promise<void> | undefined
  page.onShow(() => {
    const loading = loadData(() => !isCounted.value)
    firstLoad ??= loading
    return loading
  })

  async function reload() {
    if (
      isCounted.value &&
      !(await dialogs.destroy(t('sureClearCounts', '清除未确认的数量？'), t('clearOwnCounts', '清除')))
    )
      return
    codes.clear()
    await loadData()
  }

  const confirm = codes.step(async () => {
    if (!(await dialogs.confirm({ title: t('Tips', '提示'), content: t('sureNotify', '是否确定通知备货') }))) return
    try {
      const isSent = await withLoading(t('executing', '处理中，请稍候'), submitData)
      codes.clear()
      refreshSet()
      if (!isSent) {
        playSound('overtaken')
        return dialogs.alert({
          title: t('Tips', '提示'),
          content: t('othersConfirmed', '其他人刚刚确认过这条记录，您的数量还没有保存。已显示最新数量，请核对后继续。'),
        })
      }
      toast(t('preparedNow', '备货成功'))
      playSound(record.value!.moveType ? 'goodsIn' : 'goodsOut')
    } catch (error) {
      showError(error)
    }
  })

  return {
    t,
    record,
    device,
    failure,
    codes,
    reload,

    conformData() {
      const refusalText = refusal('confirm')
      return refusalText ? dialogs.alert({ title: t('Tips', '提示'), content: refusalText }) : confirm()
    },

    resetData() {
      const refusalText = refusal('reset')
      return refusalText ? dialogs.alert({ title: t('Tips', '提示'), content: refusalText }) : reload()
    },
  }
}
