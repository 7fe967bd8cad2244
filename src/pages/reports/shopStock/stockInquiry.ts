import type { Text, Translate } from '@/api'
import type { ChosenDays } from '@/lists'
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

export const routeName = 'storeInventoryInquiry'

/** A row of stock; the one whose share is −1 is the sum of the others. */
export interface StockRow {
  categorName?: string
  productName?: string
  color?: string
  size?: string
  qty: number
  invCostAmount: number
  invratio: number
  productCount?: number
}
/** The stock of a shop. A shop with several warehouses may have a block for each. */
export interface StockShop {
  shopId: number
  shopName: string
  stockId?: number
  stockName?: string
  productDto?: StockRow[] | null
}
export const idOfBlock = ({ shopId, stockId = 0 }: StockShop) => `${shopId}/${stockId}`
/** The name of the shop, with its warehouse if there are blocks for several. */
export const nameOfBlock = ({ shopId, shopName, stockName }: StockShop, blocks: StockShop[]) =>
  stockName && blocks.filter((block) => block.shopId === shopId).length > 1 ? `${shopName} · ${stockName}` : shopName
const isSum = ({ invratio }: StockRow) => invratio === -1

interface View {
  text: Text
  type: number
  /** The method that returns the total of all shops, and further rows of one shop. */
  method: string
  names: ReportColumn<StockRow>[]
  /** The label for the number of rows. */
  count: Text
  /** The value that stands for "any". */
  anyValue: number
}
const qty: ReportColumn<StockRow> = { key: 'qty', text: ['inventoryQuantity', '库存数量'], form: 'number' }
const product: ReportColumn<StockRow> = { key: 'productName', text: ['ProductName', '商品名称'] }

/** One page with three ways to count the same stock. */
export const views = {
  category: {
    text: ['byCategory', '按类目'],
    type: 1,
    method: 'CategoryInvProduct',
    names: [{ key: 'categorName', text: ['Category', '类目'] }],
    count: ['categoryCount', '类目总数'],
    anyValue: -1,
  },
  product: {
    text: ['byGoods', '按商品'],
    type: 2,
    method: 'ProductInvProduct',
    names: [product],
    count: ['soldOrderApp007', '商品总数'],
    anyValue: 0,
  },
  barcode: {
    text: ['byBarcode', '按条码'],
    type: 3,
    method: 'BarInvProduct',
    count: ['TotalnumberofSKUs', 'SKU总数'],
    anyValue: 0,
    names: [product, { key: 'color', text: ['Colour', '颜色'] }, { key: 'size', text: ['goodsSize', '尺寸'] }],
  },
} satisfies Record<string, View>
export type ViewName = keyof typeof views
const viewOf = (name: ViewName): View => views[name]

const share: ReportColumn<StockRow> = {
  key: 'invratio',
  text: ['InventoryProportion', '库存占比'],
  form: 'rate',
  value: (row) => (isSum(row) ? 1 : row.invratio),
}
export const stockColumns = (name: ViewName): ReportColumn<StockRow>[] => [
  ...viewOf(name).names,
  qty,
  { key: 'invCostAmount', text: ['InventoryCostAmount', '库存成本金额'], form: 'money' },
  ...(name === 'category' ? [share] : []),
]
export const figuresOf = (name: ViewName, sum: StockRow | undefined, t: Translate): Figure[] => [
  { text: t('inventoryQuantity', '库存数量'), value: sum?.qty },
  // Users who may not see costs get none. A cost of 0 would look as if the goods were free.
  ...(sum?.qty && !sum.invCostAmount
    ? []
    : [{ text: t('inventorycost', '库存成本'), value: sum?.invCostAmount, form: 'money' as const }]),
  ...(name === 'category' ? [] : [{ text: t(...viewOf(name).count), value: sum?.productCount }]),
]

export interface InquiryQuestion extends StockFilters {
  view: ViewName
  /** The period at whose end the stock is counted. Without a period, the current stock is shown. */
  days?: ChosenDays
  ouIds: number[]
  ouName: string
}
interface Found<Row> {
  items?: Row[] | null
  totalCount?: number
}
const service = 'InventoryOccupyReportManagement'
const bounds = (days?: ChosenDays) => (days ? stockPeriodFields(days) : {})

function recordOf({ view, ouIds, ouName, ...filters }: InquiryQuestion) {
  const { shopStatus, shopName, barCode } = filters
  return {
    routeName,
    type: viewOf(view).type,
    ouIds,
    ouName,
    ...stockFields(filters),
    shopStatus,
    ...(view === 'barcode' ? { barCode } : { shopName }),
    sorting: '',
  }
}
/** Requests the total of all shops, or the further rows of one. */
const askRows = (question: InquiryQuestion, more: object, signal: AbortSignal) =>
  askReport<Found<StockRow>>(
    'invrePort',
    `${service}/${viewOf(question.view).method}`,
    {
      ...recordOf(question),
      stockId: 0,
      shopId: 0,
      productId: 0,
      categoryId: 0,
      ...stockPeriodFields(question.days ?? 'today'),
      ...more,
    },
    { signal, lock: shopsLock },
  )

/** The stock of all shops. The service returns the total among the other rows. */
export async function askStock(question: InquiryQuestion, signal: AbortSignal) {
  const rows: StockRow[] = []
  // Loads all categories, page by page.
  for (let skipCount = 0, isLast = false; !isLast; skipCount += 10) {
    const { items } = await askRows(question, { skipCount, maxResultCount: 10 }, signal)
    rows.push(...(items ?? []))
    isLast = question.view !== 'category' || (items ?? []).length < 10
  }
  return { rows: rows.filter((row) => !isSum(row)).sort((one, other) => other.qty - one.qty), sum: rows.find(isSum) }
}

export const stockBlocks = (
  askOwnShop: ReturnType<typeof useOwnShop>,
): BlocksOf<InquiryQuestion, StockShop, StockRow> => {
  const askShops = async (question: InquiryQuestion, more: object, signal: AbortSignal) => {
    const { anyValue } = viewOf(question.view)
    return askReport<Found<StockShop>>(
      'invrePort',
      `${service}/CategoryInv`,
      {
        ...recordOf(question),
        productId: anyValue,
        categoryId: anyValue,
        productSearchQuery: '',
        ...bounds(question.days),
        ...(await askOwnShop()),
        ...more,
      },
      { signal, lock: shopsLock },
    )
  }
  return {
    idOf: idOfBlock,
    heads: async (question, { signal, ...page }) =>
      pageOfHeads(await askShops(question, { skipCount: page.skip, maxResultCount: page.take }, signal), page),
    sizeOf: ({ productDto }) => productDto?.at(-1)?.qty ?? 0,
    rowsOf: ({ productDto }) => productDto ?? [],
    async rows(question, { shopId, stockId = 0 }, { skip, take, signal }) {
      if (skip)
        return (
          (await askRows(question, { shopIds: [shopId], stockId, skipCount: skip, maxResultCount: take }, signal))
            .items ?? []
        )
      const { items } = await askShops(question, { shopIds: [shopId], skipCount: 0, maxResultCount: take }, signal)
      return (items?.findLast((block) => block.stockId === stockId) ?? items?.at(-1))?.productDto ?? []
    },
    isSum,
  }
}
