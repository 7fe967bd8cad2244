import type { Text } from '@/api'
import type { ChosenDays, ListKind } from '@/lists'
import { pageAddress } from '@/platform'
import { askReport, utcBounds } from '@/reports/question'
import { asker, ownPlace, placeFilters, type PlaceQuery } from '@/reports/whose'

export interface ReceiptsQuery extends PlaceQuery {
  checkedtime: number
  startTime: string
  endTime: string
  routeName: string
  customerId: number | ''
  /** The kind of row: 3 a shop, 2 a business area, 1 an organisation. */
  type: number
}

/** Money that was received. Which of the names are set depends on the kind of row. */
export interface Receipts {
  ouId?: number
  ouName?: string
  opAreaId?: number
  opAreaName?: string
  shopId?: number
  shopName?: string
  amount: number
}

/** The values in the address of the page with a row's payments. */
export interface Opened {
  queryParams: ReceiptsQuery
  item: Receipts
}

export const askReceipts = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askReport<Answer>('retailreport', `AppStoreRealTimeDailyService/${method}`, question, {
    signal,
    lock: { shop: 'shopIds', customer: 'customerId' },
  })

/** "湖滨店（杭州分公司）". */
export function titleOf({ ouName = '', opAreaName, shopName }: Receipts, type: number) {
  const name = { 2: opAreaName, 3: shopName }[type]
  return name ? `${name}(${ouName})` : ouName
}

/** The numbers by which the service identifies the periods; 5 stands for custom days. */
const numbers: Partial<Record<ChosenDays & string, number>> = { today: 1, yesterday: 2, thisWeek: 3, thisMonth: 4 }
const byRow: [type: number, text: Text][] = [
  [3, ['setByShop', '按店铺']],
  [2, ['ByBusinessArea', '按业务地区']],
  [1, ['setByOuId', '按业务组织']],
]

/** The money that came into the shops. */
export function receipts(): ListKind<ReceiptsQuery, Receipts, number> {
  /** The request for the first page. The addresses of all rows contain it, including those that are loaded later. */
  let firstPageRequest: object = {}
  return {
    texts: ['appshopactualreceipt', 'ReportQuery'],
    pageFields: ['skipCount', 'maxResultCount'],
    pageSize: 20,
    async ask(body, { signal }) {
      const [pageOfRows, totals] = await Promise.all([
        askReceipts<{ items: Receipts[] | null; totalCount: number }>('GetStoreRealTimeDailyAllSum', body, signal),
        askReceipts<number>('GetTotaleAmount', body, signal),
      ])
      firstPageRequest = { ...body, skipCount: 0, maxResultCount: 20 }
      return { ...pageOfRows, totals }
    },
    query: () => ({
      checkedtime: 1,
      ...ownPlace(),
      startTime: '',
      endTime: '',
      routeName: 'appshopactualreceipt',
      customerId: asker().isCustomer ? asker().customerId : '',
      type: 3,
    }),
    tabs: byRow.map(([type, text]) => ({ text, fields: { type } })),
    period: {
      offers: ['yesterday', 'today', 'thisWeek', 'thisMonth'],
      first: 'today',
      custom: true,
      fields(days, chosenDays) {
        const [startTime, endTime] =
          typeof chosenDays === 'string' ? utcBounds(chosenDays) : days.map((date) => date.toISOString())
        return { checkedtime: typeof chosenDays === 'string' ? numbers[chosenDays] : 5, startTime, endTime }
      },
    },
    filters: placeFilters({
      routeName: 'Retailquery',
      areaRoute: 'APPstoreMonthlySales',
      areaEndsShops: true,
      shops: ({ opAreaIds }) => ({ ouId: 0, ShopTypeid: '', shopTypeid: undefined, opAreaIds }),
    }),
    idOf: ({ ouId, opAreaId, shopId }) => [ouId, opAreaId, shopId].join('-'),
    detail: (_id, _context, item) =>
      pageAddress('/pages/Report/shopactualreceipt/shopactualreceiptDetails/shopactualreceiptDetails', {
        data: { queryParams: firstPageRequest, item },
      }),
    empty: ['noReceipts', '这段时间没有收款'],
  }
}
