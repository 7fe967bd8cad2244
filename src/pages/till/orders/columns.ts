import { GetDateTime, moneyText, thousandFilter } from '@/common'
import type { Translate } from '@/api'
import type { TableColumn } from '@/components'
import { appliesForReturns } from './filters'
import type { SoldRow } from './useInquiry'

export const saleTime = (date: string) => GetDateTime(date, 'monthDate')
const amount = (t: Translate): TableColumn<SoldRow> => ({
  key: 'payamount',
  text: t('settlementAmount', '结算金额'),
  isNumber: true,
  value: ({ payamount }) => moneyText(payamount),
})
const quantity = (t: Translate): TableColumn<SoldRow> => ({
  key: 'qty',
  text: t('Qty', '数量'),
  isNumber: true,
  value: ({ qty }) => thousandFilter(qty),
})
const bill = (t: Translate): TableColumn<SoldRow> => ({
  key: 'billCode',
  text: t('billCode', '单号'),
  value: (row) => row.billCode,
})
const time = (t: Translate): TableColumn<SoldRow> => ({
  key: 'billDate',
  text: t('saleDate1', '销售日期'),
  value: ({ billDate }) => saleTime(billDate),
})
const saleType = (t: Translate): TableColumn<SoldRow> => ({
  key: 'saleTypeName',
  text: t('saleType', '销售类型'),
  value: (row) => row.saleTypeName,
})

/** The table of bills, on wide screens. */
export const billColumns = (t: Translate): TableColumn<SoldRow>[] => [
  bill(t),
  time(t),
  saleType(t),
  { key: 'shopName', text: t('saleShopName', '销售店铺'), value: (row) => row.shopName },
  { key: 'memberName', isRare: true, text: t('memberName', '会员姓名'), value: (row) => row.memberName },
  { key: 'memberCode', isRare: true, text: t('MemberCode', '会员卡号'), value: (row) => row.memberCode },
  quantity(t),
  amount(t),
  {
    key: 'posTage',
    text: t('Postage', '邮费'),
    isNumber: true,
    isRare: true,
    value: ({ posTage }) => (posTage ? moneyText(posTage) : ''),
  },
  ...(appliesForReturns()
    ? [
        {
          key: 'returnStatusName',
          isRare: true,
          text: t('ReturnApplicationStatus', '退货申请状态'),
          value: (row: SoldRow) => row.returnStatusName,
        },
        {
          key: 'returnCreatedBy',
          isRare: true,
          text: t('sdRtoreqReportListTips1', '退货申请职员'),
          value: (row: SoldRow) => row.returnCreatedBy,
        },
        {
          key: 'returnCreatedTime',
          isRare: true,
          text: t('ReturnpplicationTime', '退货申请时间'),
          value: (row: SoldRow) => row.returnCreatedTime && GetDateTime(row.returnCreatedTime),
        },
      ]
    : []),
  { key: 'remark', isRare: true, text: t('Remark', '备注'), value: (row) => row.remark },
]

/** The table of sold goods. */
export const goodsColumns = (t: Translate): TableColumn<SoldRow>[] => [
  { key: 'picture', text: '' },
  { key: 'productName', text: t('ProductName', '商品名称'), value: (row) => row.productName },
  saleType(t),
  { key: 'productCode', text: t('ProductCode', '商品编码'), value: (row) => row.productCode },
  { key: 'specValue', text: t('specValue', '规格'), value: (row) => row.specValue },
  quantity(t),
  amount(t),
  bill(t),
  time(t),
]
