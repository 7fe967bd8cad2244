import type { ChosenDays } from '@/lists'
import type { BlocksOf } from '@/reports/levels'
import { askReport } from '@/reports/question'
import { pageOfHeads, stockPeriodFields } from '@/reports/search'
import type { ReportColumn } from '@/reports/shown'
import { asker } from '@/reports/whose'

export interface GoodsQuestion {
  days: ChosenDays
  ouIds: number[]
  ouName: string
  productId: number
  shopId: number
  stockId: number
}
interface MovedLine {
  productName?: string | null
  color: string
  size: string
  qty: number
  /** The price that was paid. */
  retailPrice: number
}
/** A bill with its lines. It isn't known what the service calls such a group, so the bill's own fields name it. */
export interface MovedBill {
  billCode?: string
  billTypeName?: string
  checkTime?: string
  productList?: MovedLine[] | null
}

const service = 'InventoryOccupyReportManagement'
const recordOf = ({ days, ...question }: GoodsQuestion) => ({
  ...question,
  ...stockPeriodFields(days),
  productSearchQuery: '',
  sorting: '',
})

const lock = { shop: 'shopId', customer: 'customerIds' }

export async function askBillTotals(question: GoodsQuestion, signal: AbortSignal) {
  const { ouName: _name, ...record } = recordOf(question)
  return askReport<{ qty?: number; retailPrice?: number; outQty?: number; inQty?: number }>(
    'invrePort',
    `${service}/ShopAlterationTotal`,
    { ...record, type: 1, skipCount: 0, maxResultCount: 10 },
    { signal, lock },
  )
}

export const lineColumns: ReportColumn<MovedLine>[] = [
  { key: 'color', text: ['Colour', '颜色'] },
  { key: 'size', text: ['goodsSize', '尺码'] },
  { key: 'qty', text: ['Qty', '数量'], form: 'number' },
  { key: 'retailPrice', text: ['actual', '实收金额'], form: 'money' },
]

export const billBlocks: BlocksOf<GoodsQuestion, MovedBill, MovedLine> = {
  async heads(question, { signal, ...page }) {
    const { isStore, shop } = asker()
    const body = {
      ...recordOf(question),
      ...(isStore && { shopName: shop?.name ?? '' }),
      type: 0,
      skipCount: page.skip,
      maxResultCount: page.take,
    }
    return pageOfHeads(
      await askReport<{ items?: MovedBill[] | null; totalCount?: number }>(
        'invrePort',
        `${service}/ShopAlterationBill`,
        body,
        { signal, lock },
      ),
      page,
    )
  },
  rowsOf: ({ productList }) => productList ?? [],
  // The answer with the bill already contains all of its lines.
  isWhole: true,
  rows: async (_question, { productList }) => productList ?? [],
  isSum: ({ productName }) => !productName,
}
