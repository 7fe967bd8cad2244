import type { Text, Translate } from '@/api'
import type { ChosenDays } from '@/lists'
import { pageAddress } from '@/platform'
import { dateTypeOf } from '@/reports/bi'
import type { BlocksOf } from '@/reports/levels'
import { askReport } from '@/reports/question'
import {
  pageOfHeads,
  shopsLock,
  stockPeriodFields,
  stockFields,
  type StockFilters,
  type useOwnShop,
} from '@/reports/search'
import type { Figure, ReportColumn } from '@/reports/shown'

export const routeName = 'changesInStoreInventory'

export interface ChangesQuestion extends StockFilters {
  days: ChosenDays
  ouIds: number[]
  ouName: string
}
export interface ChangedShop {
  shopId: number
  shopName: string
  stockId?: number
}
/** The changes in the stock of goods over a period. The sum has no name. */
export interface ChangeRow {
  productId?: number
  productName?: string | null
  beginQty?: number
  posOutQty?: number
  posInQty?: number
  moveInQty?: number
  moveOutQty?: number
  otherInQty?: number
  otherOutQty?: number
  endQty?: number
}

const quantities: { key: keyof ChangeRow; text: Text }[] = [
  { key: 'beginQty', text: ['BeginningOfPeriod', '期初'] },
  { key: 'posOutQty', text: ['POSSales', 'POS销售'] },
  { key: 'posInQty', text: ['POSreturnGood', 'POS退货'] },
  { key: 'moveInQty', text: ['TransfeReceipt', '调拨入库'] },
  { key: 'moveOutQty', text: ['TransferOutbound', '调拨出库'] },
  { key: 'otherInQty', text: ['InventoryHub.Management.InvOtherInManagement.Dto.InvOtherInDtlBasicDto', '其它入库'] },
  { key: 'otherOutQty', text: ['OtherOutbound', '其它出库'] },
  { key: 'endQty', text: ['EndOfTerm', '期末'] },
]
export const columns: ReportColumn<ChangeRow>[] = [
  { key: 'productName', text: ['ProductName', '商品名称'] },
  ...quantities.map((column) => ({ ...column, form: 'number' as const })),
]
/** The stock at the end of the period comes first, as the most important figure. */
export const figuresOf = (sum: ChangeRow | undefined, t: Translate): Figure[] =>
  [quantities.at(-1)!, ...quantities.slice(0, -1)].map(({ key, text }) => ({ text: t(...text), value: sum?.[key] }))

const service = 'InventoryOccupyReportManagement'
interface Found<Row> {
  items?: Row[] | null
  totalCount?: number
}
function recordOf({ days, ouIds, ouName, ...filters }: ChangesQuestion) {
  return {
    routeName,
    ...stockFields(filters),
    // So that the total covers the same shops as the rows below it.
    shopStatus: filters.shopStatus,
    stockId: 0,
    shopId: 0,
    productId: 0,
    categoryId: 0,
    ...stockPeriodFields(days),
    ouIds,
    ouName,
    sorting: '',
  }
}

/** The sum of all chosen shops: their stock, and all that came and went. */
export async function askSum(question: ChangesQuestion, signal: AbortSignal) {
  const { items } = await askReport<Found<ChangeRow>>(
    'invrePort',
    `${service}/ProductInvAlteration`,
    { ...recordOf(question), type: 1, skipCount: 0, maxResultCount: 10 },
    { signal, lock: shopsLock },
  )
  return items?.[0] ?? {}
}

export const changedShops = (
  askOwnShop: ReturnType<typeof useOwnShop>,
): BlocksOf<ChangesQuestion, ChangedShop, ChangeRow> => ({
  idOf: ({ shopId }) => shopId,
  async heads(question, { signal, ...page }) {
    const { colorIds: _colours, sizeIds: _sizes, ...fields } = stockFields(question)
    const { ouIds, ouName, shopName, shopStatus, customerIdName } = question
    const body = {
      routeName,
      ...fields,
      productSearchQuery: '',
      shopName,
      shopStatus,
      customerIdName,
      ouIds,
      ouName,
      ...stockPeriodFields(question.days),
      sorting: '',
      ...(await askOwnShop()),
      skipCount: page.skip,
      maxResultCount: page.take,
    }
    return pageOfHeads(
      await askReport<Found<ChangedShop>>('invrePort', `${service}/InvAlteration`, body, { signal, lock: shopsLock }),
      page,
    )
  },
  async rows(question, { shopId }, { skip, take, signal }) {
    const { items } = await askReport<Found<ChangeRow>>(
      'invrePort',
      `${service}/ProductInvAlteration`,
      { ...recordOf(question), shopId, shopIds: [shopId], type: 0, skipCount: skip, maxResultCount: take },
      { signal, lock: shopsLock },
    )
    return items ?? []
  },
  isSum: ({ productName }) => !productName,
  keyOf: ({ productId }) => productId,
})

/** The values that are handed to the page about one product of a shop. */
export interface GoodsInput {
  productName: string
  productId: number
  shopId: number
  stockId?: number
  topIndex: number
  params: { ouIds: number[]; ouName: string; queryStarTime: string; queryEndTime: string }
}
export function goodsAddress(
  { days, ouIds, ouName }: ChangesQuestion,
  { shopId, stockId }: ChangedShop,
  { productId = 0, productName }: ChangeRow,
) {
  const input: GoodsInput = {
    productName: productName ?? '',
    productId,
    shopId,
    stockId,
    topIndex: dateTypeOf(days) - 1,
    params: { ouIds, ouName, ...stockPeriodFields(days) },
  }
  return pageAddress(`/pages/Report/${routeName}/changesInStoreInventoryShop`, { params: input })
}
