import { call } from '@/api'
import { GetUTCDateDayN } from '@/common'
import { assumed, shopFilters, shopsQuery, type DepositChange, type Payable } from '@/finance'
import type { ChosenDays, ListKind, Span } from '@/lists'
import { stored } from '@/platform'

export interface TopupShop {
  ouId: number
  shopId: number
  shopName: string
  /** The customer for whom the user works. Another customer has other shops. */
  customerId?: number
}
/** The shop whose deposit is topped up, passed by the page with the balance. */
export const topupData = stored<TopupShop>('topupData', {
  in: 'session',
  until: 'signOut',
})

interface DepositQuery {
  sorting: string
  ouId: number[]
  ouName: string
  shopId: number[]
  shopName: string
  changeTypeid: number[]
  sBillTypeId: number[]
  sBillNo: string
  changeStarTime?: string | Date
  changeEndTime?: string | Date
}
/** The last seven days and today. */
const weekBack = (chosen: ChosenDays, [from, to]: Span): [string | Date, string | Date] =>
  chosen === 'last7days' ? [GetUTCDateDayN(-7, 'start'), GetUTCDateDayN(0, 'end')] : [from, to]
const offers = { offers: ['last7days'], first: 'last7days', custom: true } as const
const shopOf = { several: false, ouField: 'ouId', shopField: 'shopId' } as const

export const changes: ListKind<DepositQuery, DepositChange> = {
  texts: 'Financial',
  service: 'settlementPort',
  url: 'ScShopDepositDayb/GetDepositDaybDtlList',
  query: ({ ouId, ouName, shop }) => ({
    sorting: '',
    ouId: [ouId],
    ouName,
    shopId: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    changeTypeid: [],
    sBillTypeId: [],
    sBillNo: '',
  }),
  // The organisation is only sent by its id.
  sentFields: (query) => ({ ...query, ouName: '' }),
  isOfShop: true,
  needs: ({ shopId }) => (shopId?.length ? undefined : ['shop', '店铺']),
  period: {
    ...offers,
    fields(span, chosen) {
      const [changeStarTime, changeEndTime] = weekBack(chosen, span)
      return { changeStarTime, changeEndTime }
    },
  },
  filters: shopFilters<DepositQuery>({
    names: 'ouName',
    ...shopOf,
    shopParams: ({ ouId }) => shopsQuery('shopDeposit', ouId[0] ?? ''),
  }),
  empty: ['noDepositChanges', '这段时间没有变动'],
}
export const balanceOf = (ouId: number, shopId: number, signal?: AbortSignal) =>
  call.post<{ depositAmount: number } | null>(
    'settlementPort',
    'ScShopRecharge/GetShopDeposit',
    { ouId: [ouId], shopId: [shopId] },
    { signal },
  )

/** The bonus for an amount. */
export interface Offer {
  activityId: number
  activityName: string
  rechargeAmount: number
  presentAmount: number
}
export interface Recharge extends Offer, Payable {
  id: number
  billCode: string
  /** 1 is paid. */
  payStatus: number
  payStatusName: string
  status: number
  statusName: string
  billTime: string
}

interface RechargeQuery {
  ouId: number[]
  shopId: number[]
  startTime?: string | Date
  endTime?: string | Date
}
export const recharges = (shop: { ouId: number; shopId: number }): ListKind<RechargeQuery, Recharge> => ({
  texts: 'Financial',
  service: 'settlementPort',
  url: assumed.recharges,
  isOfShop: true,
  query: () => ({ ouId: [shop.ouId], shopId: [shop.shopId] }),
  period: {
    ...offers,
    offers: ['last7days', 'last30days'],
    fields(span, chosen) {
      const [startTime, endTime] = weekBack(chosen, span)
      return { startTime, endTime }
    },
  },
  empty: ['noRecharges', '这段时间没有充值'],
})
