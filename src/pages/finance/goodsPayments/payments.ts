import type { ShallowRef } from 'vue'
import { call } from '@/api'
import { GetUTCDateDayN } from '@/common'
import { needsShop, shopFilters, shopsQuery, type Adjustment, type Fact, type Payment } from '@/finance'
import type { Found, ListKind } from '@/lists'

interface PaymentQuery {
  RouteName: string
  sorting: string
  actDateTimeStart?: string | Date
  actDateTimeEnd?: string | Date
  ouIds: number[]
  OuName: string
  opAreaIds: number[]
  cityIds: number[]
  provinceId: string
  shopIds: number[]
  shopName: string
  splitAccountStatus: number | ''
}
export type Totals = Record<
  | 'shopGoodsPaymentBalance'
  | 'shopServerBalance'
  | 'remainingPayableGoodsPaymentAmount'
  | 'remainingPayableServerAmount'
  | 'goodsPaymentSumAmount'
  | 'serverSumAmount'
  | 'paidGoodsPaymentAmount'
  | 'paidServerAmount',
  number
>

/** The last days, including today; "yesterday" is only that day. */
const daysByPeriod: Partial<Record<string, [from: number, to: number]>> = {
  yesterday: [-1, -1],
  last7days: [-7, 0],
  last30days: [-30, 0],
}

export const payments = (totals: ShallowRef<Totals | undefined>): ListKind<PaymentQuery, Payment> => ({
  texts: 'Financial',
  query: ({ ouId, ouName, shop }) => ({
    RouteName: 'dailypaymentStatement',
    sorting: '',
    ouIds: [ouId],
    OuName: ouName,
    opAreaIds: [],
    cityIds: [],
    provinceId: '',
    shopIds: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    splitAccountStatus: '',
  }),
  async ask(body, { signal }) {
    // The totals of another shop or other days aren't shown while new rows load.
    if (!(body as { SkipCount?: number }).SkipCount) totals.value = undefined
    const foundPayments = await call.post<Found<Payment>>(
      'settlementPort',
      'ScGoodsPaymentSettlementOrder/GetAll',
      body,
      {
        signal,
      },
    )
    totals.value = await call.post<Totals>('settlementPort', 'ScGoodsPaymentSettlementOrder/GetAllTatol', body, {
      signal,
    })
    return foundPayments
  },
  isOfShop: true,
  needs: needsShop,
  period: {
    offers: ['yesterday', 'last7days', 'last30days'],
    first: 'yesterday',
    custom: true,
    fields([from, to], chosen) {
      const days = typeof chosen === 'string' ? daysByPeriod[chosen] : undefined
      return days
        ? { actDateTimeStart: GetUTCDateDayN(days[0], 'start'), actDateTimeEnd: GetUTCDateDayN(days[1], 'end') }
        : { actDateTimeStart: from, actDateTimeEnd: to }
    },
  },
  filters: [
    ...shopFilters<PaymentQuery>({
      names: 'OuName',
      several: false,
      shopParams: ({ ouIds }) => shopsQuery('dailypaymentStatement', ouIds[0] ?? ''),
    }),
    {
      kind: 'choice',
      field: 'splitAccountStatus',
      label: ['settlementStatus', '结算状态'],
      options: [
        { value: 1, text: ['unsettled', '未结算'] },
        { value: 2, text: ['Hasbeensettled', '已结算'] },
      ],
    },
  ],
  detail: (id) => `/pages/financial/scGoodsPayment/detail?id=${id}`,
  opensFirst: false,
  empty: ['noPayments', '这段时间没有日结单'],
})

export interface PosBill {
  posCode: string
  billType: number
  billTypeName: string
  memberName: string
  qty: number
  actualAmount: number
  goodsPayment: number
  grossProfit: number
  serviceAmount: number
  preDepositDeduction: number
  goodsPaymentPayable: number
}
export interface Sharing {
  billCode: string
  profitsharingStatus: number
  profitsharingStatusName: string
  profitsharingTypeName: string
  profitsharingDate: string
  receivable: number
  goodsPayment: number
  serviceAmount: number
  paidGoodsPayment: number
  paidServiceAmount: number
  surplusGoodsPayment: number
  surplusServiceAmount: number
  remark: string
}
export interface PaymentDetails {
  shopName: string
  posList: PosBill[] | null
  profitsharingList: Sharing[] | null
}
export interface SoldProduct {
  productName: string
  productCode: string
  productSpec: string
  actualAmount: number
  serviceAmount: number
  supplyCost: number
  preDepositDeduction: number
  actualPayamount: number
  grossProfit: number
}

const service: { text: [string, string]; tone: 'fee' } = { text: ['ServiceFee', '服务费'], tone: 'fee' }
export const posFacts: Fact<PosBill>[] = [
  { key: 'memberName', text: ['memberName', '会员姓名'], form: 'text' },
  { key: 'qty', text: ['saleQty', '销售数量'], form: 'count' },
  { key: 'actualAmount', text: ['actual', '实收金额'] },
  { key: 'goodsPayment', text: ['Supplycost', '供货成本'] },
  { key: 'grossProfit', text: ['partnerGrossProfit', '合伙人毛利'] },
  { key: 'serviceAmount', ...service },
  { key: 'preDepositDeduction', text: ['offlinePreDepositDeduction', '预存款抵扣'] },
  { key: 'goodsPaymentPayable', text: ['goodsPaymentPayable', '应付货款'], tone: 'owed' },
]
export const sharingFacts: Fact<Sharing & { shopName: string }>[] = [
  { key: 'shopName', text: ['shopOrStock', '店仓名称'], form: 'text' },
  { key: 'profitsharingTypeName', text: ['RoutingType', '分账类型'], form: 'text' },
  { key: 'profitsharingDate', text: ['RoutingDate', '分账时间'], form: 'text' },
  { key: 'receivable', text: ['Partnerprofit', '合伙人利润'] },
  { key: 'goodsPayment', text: ['goodsPaymentPayable', '应付货款'] },
  { key: 'serviceAmount', text: ['payServiceAmount', '应付服务费'] },
  { key: 'paidGoodsPayment', text: ['PaidGoodsPayment', '已付货款'] },
  { key: 'paidServiceAmount', text: ['PaidServiceAmount', '已付服务费'] },
  { key: 'surplusGoodsPayment', text: ['surplusPayableGoodpayment', '剩余应付货款'], tone: 'owed' },
  { key: 'surplusServiceAmount', text: ['Remainingservicefeespayable', '剩余应付服务费'], tone: 'owed' },
  { key: 'remark', text: ['Remark', '备注'], form: 'text' },
]
export const productFacts: Fact<SoldProduct>[] = [
  { key: 'productSpec', text: ['specification', '规格'], form: 'text' },
  { key: 'actualAmount', text: ['actual', '实收金额'] },
  { key: 'serviceAmount', ...service },
  { key: 'supplyCost', text: ['Supplycost', '供货成本'] },
  { key: 'preDepositDeduction', text: ['offlinePreDepositDeduction', '预存款抵扣'] },
  { key: 'actualPayamount', text: ['settlementAmount', '应结算金额'], tone: 'owed' },
  { key: 'grossProfit', text: ['GrossProfit1', '毛利'] },
]
export const adjustmentFacts: Fact<Adjustment>[] = [
  { key: 'adjustAmount', text: ['adjustAmount', '调整金额'] },
  { key: 'createdBy', text: ['createdBy', '制单人'], form: 'text' },
  { key: 'createdTime', text: ['createdTime', '制单时间'], form: 'text' },
  { key: 'checkTime', text: ['checkTime', '审核时间'], form: 'text' },
  { key: 'remark', text: ['Remark', '备注'], form: 'text' },
]
