import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { call, showError } from '@/api'
import {
  retailPriceHandler, useEntries, type BatchAnswer, type BatchSetting, type FastConfig, type ScanRow, type SpecAnswer,
} from '@/bills'
import { changeOrderLines, ensureZoneRecord, linesOfSkus, modifyInformation } from '@/localdb'
import { device, dialogs, storage, toast, usePage, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import type { HeaderFields } from '../header/useHeaderFields'
import type { Counting, GoodsCheck, Zones } from '../modules'
import { byZones, lineOf, zoneCode, type CountedLine, type Order } from '../order'
import { orderPath } from './orderKind'
import { countedRows, record, recordBatches, type Counted } from './recording'
import type { LineEdits } from './useLineEdits'
import type { Saving } from './useSaving'
import type { ScanParameters } from './useScanParameters'

type Waiting = Counted & { locationCode: string }

declare module '@/platform/storage' {
  interface StorageKeys {
    /** What was counted for this order (0: the new one) and is not yet in its local lines: a reload must not lose it. */
    countsWaiting: { id: number; goods: Waiting[] }
  }
}
storage.place('session', 'countsWaiting')

/** Names the kind in the back end's checks. */
const billType = 20

interface Parts {
  zones: Zones
  check: GoodsCheck
  fields: HeaderFields
  saving: Saving
  edits: LineEdits
  parameters: ScanParameters
}

/** The pages that count for an order, and how what they bring gets into its local lines. */
export function useCounting(order: Order, { zones, check, fields, saving, edits, parameters }: Parts) {
  const { t } = order
  const anyStatus = () => order.parameters.values.KC0080 === '1'

  /** Counted, and not yet in the local lines: the order could not be saved, or the device had no room. */
  const left = storage.get('countsWaiting')
  const waiting = shallowRef<Waiting[]>(left?.id === order.id ? left.goods : [])
  watch([waiting, () => order.id], ([goods, id]) => storage.set('countsWaiting', goods.length ? { id, goods } : undefined))
  onScopeDispose(() => waiting.value.length && storage.remove('countsWaiting'))
  const { onLeave } = usePage()
  onLeave(() => !waiting.value.length || dialogs.confirm(t('dataNotSaved', '数据未保存,是否退出')))

  async function store(goods: Counted[], locationCode: string) {
    const { billCode } = order.header
    const known = (await linesOfSkus(billCode, locationCode, goods.map((item) => Number(item.skuId)))).map(lineOf)
    const groupId = storage.get('USER_INFO')?.groupId ?? 0
    const { changes, refusal } = record(goods, known, { header: order.header, locationCode, groupId })
    if (locationCode && changes.length) await ensureZoneRecord(billCode, locationCode)
    await changeOrderLines(billCode, changes)
    if (refusal) toast(t(...refusal))
  }

  /** After a reload an entry page may be there and its order not. */
  const isThere = async () => order.isThere || order.loadData()

  async function storeWaiting() {
    // What was changed by hand comes first: the lines are read anew afterwards.
    if (!(await isThere()) || !(await edits.write())) return
    try {
      while (waiting.value.length) {
        const [{ locationCode }] = waiting.value
        const taken = waiting.value.filter((item) => item.locationCode === locationCode)
        await store(taken, locationCode)
        // What has come meanwhile stays for the next round.
        waiting.value = waiting.value.filter((item) => !taken.includes(item))
      }
    } catch (error) {
      console.error(error)
      toast(t('SaveFailedPleaseRetry', '保存失败, 请重试!'))
    }
    await Promise.all([order.loadLines(), zones.loadZoneData()])
  }

  let storing: Promise<void> | undefined
  /** Takes goods into the count. An order that is new is saved first, and has its goods from the back end before them. */
  async function specConfirmSave(goods: Counted[] = [], locationCode = '') {
    waiting.value = [...waiting.value, ...goods.map((item) => ({ ...item, locationCode }))]
    if (!order.id) await handleSave()
    else await (storing ??= storeWaiting().finally(() => (storing = undefined)))
  }

  /** The first save also takes in what was counted before it. */
  async function handleSave() {
    // The lines are loaded anew with the header.
    if (!(await edits.write())) return false
    const isFirst = !order.id
    const isSaved = await saving.handleSave()
    if (isFirst && order.id && waiting.value.length) await specConfirmSave()
    return isSaved
  }

  /** The prices of the chain's price system come a moment after the lines: a bad line must not hold up the count. */
  async function price(goods: Counted[], locationCode = '') {
    const { billCode, ouId } = order.header
    const priced = goods.map(({ skuId, retailPrice }) => ({ skuId, retailPrice }))
    await retailPriceHandler(ouId, priced)
    for (const [at, { skuId, retailPrice }] of priced.entries()) {
      if (retailPrice === goods[at].retailPrice) continue
      await modifyInformation('stocktakingDetail', { retailPrice }, { billCode, skuId, locationCode })
      for (const line of order.lines) if (line.skuId === skuId) line.retailPrice = Number(retailPrice)
    }
  }

  async function specConfirm({ add }: SpecAnswer) {
    // The request lies where the page found it, also after a reload: it knows the zone.
    const zone = storage.get('specConfig')?.locationCode
    await specConfirmSave(add, zone)
    if (device.online) await price(add, zone).catch(console.error)
  }

  async function batchConfirm({ data, modifyItem }: BatchAnswer) {
    if (!modifyItem || !(await isThere())) return
    const edited = modifyItem as CountedLine
    try {
      const known = (await linesOfSkus(order.header.billCode, '', [edited.skuId])).map(lineOf)
      await changeOrderLines(order.header.billCode, recordBatches(data, edited, known))
      await order.loadLines()
    } catch (error) {
      showError(error)
    }
  }

  /** What the back end holds of a scanned SKU. */
  async function getDtlQty({ skuId, barcode, locationCode = '' }: ScanRow) {
    if (!order.id) return undefined
    const inZones = order.mode === byZones
    const zone = inZones ? { filter: 1, filterField: zoneCode(locationCode, await deviceId()) } : {}
    const body = { id: order.id, type: order.mode, productOrSku: barcode, skipCount: 0, maxResultCount: 99, ...zone }
    try {
      type Answer = { pagedResultDtoList: { items: { skuId: number; firstQty: number }[] } }
      const { pagedResultDtoList } = await call.post<Answer>('inventoryPort', orderPath(inZones ? 'PagingZoning' : 'Paging'), body, { quiet: true })
      return pagedResultDtoList.items.find((item) => Number(item.skuId) === Number(skuId))?.firstQty
    } catch (error) {
      showError(error)
    }
  }

  const entries = useEntries(t, {
    specConfirm, batchConfirm, getDtlQty,
    fastConfirm: (rows) => specConfirmSave(countedRows(rows)),
    scanValidater: check.scanValidater,
  })

  const batchSetting = (): BatchSetting => {
    const { billCode, ouId, ouName, stockId, stockName } = order.header
    return { billType, billId: order.id, billCode, ouId, ouName, stockId, stockName, isAdd: true, offline: true }
  }

  /**
   * A complete header, as the back end has it, and local lines as the page shows them: the next page goes by those. The
   * lines of a new order wait for its first save.
   */
  async function mayCount() {
    if (!order.isModifiable || !fields.paramsChecker()) return false
    if (order.id && order.isModify) toast(t('pleaseSaveFirst', '请先保存!'))
    return (!order.id || !order.isModify) && edits.write()
  }

  const parametersKnown = () => withLoading(t('loading', '加载中'), parameters.ready)

  async function openScanPage(config: FastConfig) {
    await parametersKnown()
    return entries.openScanPage(config)
  }

  async function openAddDetail(locationCode = '') {
    if (!(await mayCount())) return
    await parametersKnown()
    const { billCode, ouId, stockId, invTime, productFilterJson } = order.header
    return entries.openAddDetail({
      productId: '', totalQty: 0, billCode, isLocalDatabase: !!order.id, locationCode, status: anyStatus() ? null : 1,
      httpParams: {
        id: 0, outOuId: ouId, outStockId: stockId, inOuId: '', inStockId: '', productCode: '', billType,
        filerJson: check.kc0059Control ? productFilterJson : '', pointTime: invTime, isCheckIsCombine: true, isCheckIsServiceCategory: true,
      },
    })
  }

  async function handleFastScan() {
    if (!(await mayCount()) || !(await check.getFilterJsonDtl())) return
    const { ouId, billCode, brandId, categoryId } = order.header
    await openScanPage({
      outOuId: ouId, inOuId: '', billCode, brandId: brandId || undefined, categoryId: categoryId || undefined,
      uniqueByMode: true, hasUnique: true, batchConfig: batchSetting(), isLocalDatabase: !!order.id, qtyKey: 'firstQty',
      inventoryStatus: [1, 2, 3, 4], isScanValite: true, showDtlQtyIsShow: !!order.id, isCombinedProduct: true, isServiceProduct: true,
      ignoreStatus: anyStatus(),
    })
  }

  async function handleRfidScan({ isZoning = false } = {}) {
    if (!order.isModifiable || !(await entries.mayReadRfid()) || !(await mayCount())) return
    // That page writes into the order's lines itself.
    if (!order.id) return toast(t('pleaseSaveFirst', '请先保存!'))
    const locationCode = isZoning ? order.currentZoneName : ''
    return entries.openRfidScan({ billCode: order.header.billCode, billType: 5, qtyKey: 'firstQty', isZoning, locationCode })
  }

  /** What is counted of a line's SKU, by batch. */
  async function batchNoMap(line: CountedLine) {
    const known = await linesOfSkus(order.header.billCode, '', [line.skuId]).catch((error) => (console.error(error), []))
    const quantities = known.filter((other) => other.batchNo).map((other) => [other.batchNo, Number(other.firstQty) || 0])
    return { ...Object.fromEntries(quantities), ...(line.batchNo && { [line.batchNo]: Number(line.firstQty) }) } as Record<string, number>
  }

  return {
    batchNoMap, batchSetting, openScanPage, openAddDetail, handleRfidScan, handleFastScan, handleSave,
    /** Pieces that have still to be taken in, by `specConfirmSave`. */
    waitingQty: computed(() => waiting.value.reduce((sum, item) => sum + item.qty, 0)),
    specConfirmSave,
  } satisfies Counting & Record<string, unknown>
}
