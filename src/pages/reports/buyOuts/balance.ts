import type { Text } from '@/api'
import { GET_DAY } from '@/common'
import type { ListKind } from '@/lists'
import { askOfShops, type BuyOutBalance } from '@/reports/question'
import { goodsFilters, noGoodsFilters, type GoodsQuery } from '@/reports/search'
import { needsShop, ownShop, shopFilters } from './place'

interface Query extends GoodsQuery {
  billCode: string
  sourceBillCode: string
  shopName: string
  shopIds: number[]
  ouIds: number[]
  ouId?: number[]
  ouName: string
  startTime: Date
  endTime: Date
  isApp: true
  /** The address of the request, not one of its fields. */
  method: string
}

/** The uses of the money that a shop has paid beforehand, in their order. The balance is the last. */
export const figures: [field: keyof BuyOutBalance, text: Text][] = [
  ['butOutReceivedAmount', ['buyOutReceived', '已收金额']],
  ['occupyAmount', ['occupied', '占用金额']],
  ['rfoAmount', ['requestedAmount', '要货金额']],
  ['actualAmount', ['receivedGoods', '实际入库金额']],
  ['writeOffAmount', ['usedUp', '核销金额']],
  ['terminatedWriteOffAmount', ['endedAmount', '终止核销金额']],
  ['rtoAmount', ['returnGoodsAmount', '退货金额']],
  ['availableAmount', ['availableBalance', '可用余额']],
]

/** Each request loads all rows from the first one on, not only the next page. */
export const balance: ListKind<Query, BuyOutBalance> = {
  texts: 'ReportQuery',
  pageFields: ['skipCount', 'maxResultCount'],
  async ask(body, { signal }) {
    const { method, skipCount, maxResultCount, ...query } = body as Query & {
      skipCount: number
      maxResultCount: number
    }
    const answer = await askOfShops<{
      items?: BuyOutBalance[]
      totalCount?: number
      pagedResultDtoList?: { items: BuyOutBalance[]; totalCount: number }
    }>(
      'settlementPort',
      `ScBuyOutBalanceManagement/${method}`,
      { ...query, skipCount: 0, maxResultCount: skipCount + maxResultCount },
      signal,
    )
    const { items, totalCount } = answer.pagedResultDtoList ?? answer
    return { items: (items ?? []).slice(skipCount), totalCount: totalCount ?? 0 }
  },
  query() {
    const { ouId, ouName, ...shop } = ownShop()
    return {
      billCode: '',
      sourceBillCode: '',
      ...shop,
      ouIds: [ouId],
      ouName,
      ...noGoodsFilters(),
      startTime: GET_DAY(-6),
      endTime: GET_DAY(0),
      isApp: true,
      method: '',
    }
  },
  needs: ({ method, shopIds }) => (!method || method === 'QueryAllBalance' ? undefined : needsShop(shopIds)),
  period: {
    offers: ['last7days', 'thisMonth', 'lastMonth'],
    first: 'last7days',
    custom: true,
    // The last 7 days end now, and begin at the same time of day.
    fields: ([startTime, endTime], chosen) =>
      chosen === 'last7days' ? { startTime: GET_DAY(-6), endTime: GET_DAY(0) } : { startTime, endTime },
  },
  tabs: [
    { text: ['StoreBalanceTable', '店铺余额表'], fields: { method: 'QueryAllBalance' } },
    { text: ['ShopOrderBalanceTable', '店铺订单余额表'], fields: { method: 'QueryAllDtlBalance' } },
    { text: ['StoreTransactionBalanceSheet', '店铺流水余额表'], fields: { method: 'QueryAllOrderDay' } },
  ],
  filters: [
    ...shopFilters<Query>({ ouId: 'ouIds', ouName: 'ouName', shopId: 'shopIds', shopName: 'shopName' }, ['ouId']),
    { kind: 'text', label: ['billNo', '单号'], field: 'billCode' },
    { kind: 'text', label: ['sourceBillNo', '来源单号'], field: 'sourceBillCode' },
    ...goodsFilters<Query>('availableInventoryReport'),
  ],
  empty: ['noBuyOuts', '这段时间没有买断'],
}
