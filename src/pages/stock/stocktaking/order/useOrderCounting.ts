import { call, rowsFrom } from '@/api'
import { useEntries } from '@/bills/goods'
import type { BatchSetting, ScanPageQuestion, ScanRow } from '@/bills/questions'
import { toast, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import {
  byZones,
  countedRows,
  linesOfSkus,
  orderPath,
  zoneCode,
  type CountedLine,
  type GoodsCheck,
  type Order,
} from '@/stocktaking'
import type { HeaderFields } from '../header/useHeaderFields'
import type { Intake } from './useIntake'
import type { LineEdits } from './useLineEdits'
import type { ScanParameters } from './useScanParameters'

/** The number of this kind of bill in the back end's checks. */
const billType = 20

export interface Counting {
  batchSetting: () => BatchSetting
  openScanPage: (config: ScanPageQuestion) => Promise<unknown>
  /** Opens the add-detail page for a zone, or without one for the lines outside. */
  openAddDetail: (zone?: string) => Promise<unknown>
  /** Opens the RFID page, with `isZoning` for `order.currentZoneName`. */
  handleRfidScan: (options?: { isZoning?: boolean }) => Promise<unknown>
}

interface Parts {
  check: GoodsCheck
  fields: HeaderFields
  edits: LineEdits
  intake: Intake
  parameters: ScanParameters
  /** Whether new pieces may be added to those that are there: asked before anything is counted. */
  mayBegin: () => Promise<boolean>
}

/** The pages on which an order is counted. Their results are passed to the intake. */
export function useOrderCounting(order: Order, { check, fields, edits, intake, parameters, mayBegin }: Parts) {
  const { t } = order
  const anyStatus = () => order.parameters.values.KC0080 === '1'

  /** The quantity of a scanned SKU that the back end holds. */
  async function getDtlQty({ skuId, barcode, locationCode = '' }: ScanRow) {
    if (!order.id) return undefined
    const inZones = order.mode === byZones
    const zone = inZones ? { filter: 1, filterField: zoneCode(locationCode, await deviceId()) } : {}
    const body = { id: order.id, type: order.mode, productOrSku: barcode, skipCount: 0, maxResultCount: 99, ...zone }
    try {
      const path = orderPath(inZones ? 'PagingZoning' : 'Paging')
      const lines = rowsFrom<{ skuId: number; firstQty: number }>(
        await call.post('inventoryPort', path, body, { quiet: true }),
      )
      return lines.find((item) => Number(item.skuId) === Number(skuId))?.firstQty
    } catch {
      // No message, since each scan sends this request: in a cellar the user would be told every time that there is no network.
      return undefined
    }
  }

  const entries = useEntries(order, {
    // What was counted waits in the intake.
    isReady: async () => true,
    getDtlQty,
    specConfirm: (answer) => () => intake.specConfirm(answer),
    batchConfirm: (answer) => () => intake.batchConfirm(answer),
    fastConfirm: (rows) => () => intake.specConfirmSave(countedRows(rows)),
    scanValidater: check.scanValidater,
  })

  /** Whether the user counts without knowing the booked quantities. */
  const hidesStock = () => !order.can('bookQty')

  const batchSetting = (): BatchSetting => {
    const { billCode, ouId, ouName, stockId, stockName } = order.header
    const bill = { billType, billId: order.id, billCode, ouId, ouName, stockId, stockName }
    return { ...bill, isAdd: true, offline: true, hidesStock: hidesStock() }
  }

  /**
   * Whether counting may begin: the header must be complete and saved, and changed lines stored, since the next page relies
   * on both. The lines of a new order wait for its first save.
   */
  async function mayCount() {
    if (!order.isModifiable || !fields.paramsChecker()) return false
    if (order.id && order.isModify) toast(t('pleaseSaveFirst', '请先保存!'))
    return (!order.id || !order.isModify) && (await edits.write()) && mayBegin()
  }

  const waitForParameters = () => withLoading(t('loading', '加载中'), parameters.ready)

  async function openScanPage(config: ScanPageQuestion) {
    if (!config.disabled && !(await mayBegin())) return
    await waitForParameters()
    return entries.openScanPage(config)
  }

  async function openAddDetail(locationCode = '') {
    if (!(await mayCount())) return
    await waitForParameters()
    const { billCode, ouId, stockId, invTime, productFilterJson, brandId, categoryId } = order.header
    return entries.openAddDetail({
      productId: '',
      totalQty: 0,
      billCode,
      isLocalDatabase: !!order.id,
      locationCode,
      limits: { brandId, categoryId },
      status: anyStatus() ? null : 1,
      hidesStock: hidesStock(),
      httpParams: {
        id: 0,
        outOuId: ouId,
        outStockId: stockId,
        inOuId: '',
        inStockId: '',
        productCode: '',
        billType,
        filerJson: check.kc0059Control ? productFilterJson : '',
        pointTime: invTime,
        isCheckIsCombine: true,
        isCheckIsServiceCategory: true,
      },
    })
  }

  async function handleFastScan() {
    if (!(await mayCount()) || !(await check.getFilterJsonDtl())) return
    const { ouId, billCode, brandId, categoryId } = order.header
    await openScanPage({
      outOuId: ouId,
      inOuId: '',
      billCode,
      brandId: brandId || undefined,
      categoryId: categoryId || undefined,
      uniqueByMode: true,
      hasUnique: true,
      batchConfig: batchSetting(),
      isLocalDatabase: !!order.id,
      qtyKey: 'firstQty',
      inventoryStatus: [1, 2, 3, 4],
      isScanValite: true,
      showDtlQtyIsShow: !!order.id,
      isCombinedProduct: true,
      isServiceProduct: true,
      ignoreStatus: anyStatus(),
    })
  }

  async function handleRfidScan({ isZoning = false } = {}) {
    if (!order.isModifiable || !(await entries.mayReadRfid()) || !(await mayCount())) return
    // The RFID page writes into the order's lines itself.
    if (!order.id) return toast(t('pleaseSaveFirst', '请先保存!'))
    const locationCode = isZoning ? order.currentZoneName : ''
    const { billCode, brandId, categoryId } = order.header
    return entries.openRfidScan({
      billCode,
      billType: 5,
      brandId,
      categoryId,
      qtyKey: 'firstQty',
      isZoning,
      locationCode,
    })
  }

  /** The counted pieces of a line's SKU, by batch. */
  async function batchNoMap(line: CountedLine) {
    const storedLines = await linesOfSkus(order.header.billCode, '', [line.skuId]).catch((error) => {
      console.error(error)
      return []
    })
    const quantities = storedLines
      .filter((other) => other.batchNo)
      .map((other) => [other.batchNo, Number(other.firstQty) || 0])
    return {
      ...Object.fromEntries(quantities),
      ...(line.batchNo && { [line.batchNo]: Number(line.firstQty) }),
    } as Record<string, number>
  }

  return { batchNoMap, batchSetting, openScanPage, openAddDetail, handleRfidScan, handleFastScan } satisfies Counting &
    Record<string, unknown>
}
