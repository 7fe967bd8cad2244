import { rowsFrom } from '@/api'
import { chain } from '@/chain'
import { FLOAT_CALC } from '@/common'
import { askDataWarehouse, type ReportPlace, type ShopList } from '@/reports/whose'

export const shopList: ShopList = { routeName: 'singleStoreDaySales' }

export interface CollectionQuestion extends ReportPlace {
  startTime: string
  endTime: string
}

interface Method {
  paymentCode: string
  paymentName: string
}
interface Paid {
  paymentCode: string
  amount: number | string
}
interface ShopRow {
  shopName: string
  actualPayamount: number | string
  payment: Paid[] | null
}

export interface Collection {
  allAmount: number
  /** Every payment method, even if nobody has used it. */
  allList: (Paid & Method)[]
  shops: (Omit<ShopRow, 'payment'> & { payment: (Paid & Method)[] })[]
}

const sum = (values: (number | string | undefined)[]) =>
  values.reduce<number>((all, value) => FLOAT_CALC.add(all, Number(value) || 0), 0)

export async function askCollection(
  { ouId, shopIds, startTime, endTime }: CollectionQuestion,
  signal: AbortSignal,
): Promise<Collection> {
  const methods = rowsFrom((await chain('warehouse').post<Method[]>('day_sale/payment', {}, { signal })).data)
  const rows =
    (await askDataWarehouse<ShopRow[] | null>(
      'warehouse',
      'day_sale/day_sale_reconcile',
      { OuIds: [ouId], Sdate: startTime, Edate: endTime, ShopIds: shopIds },
      signal,
      { mayLackCode: true },
    )) ?? []
  const shops = rows.map((row) => ({
    ...row,
    payment: methods.map((method) => ({
      ...method,
      amount: row.payment?.findLast(({ paymentCode }) => paymentCode === method.paymentCode)?.amount ?? 0,
    })),
  }))
  return {
    allAmount: sum(shops.map(({ actualPayamount }) => actualPayamount)),
    shops,
    allList: methods.map((method, index) => ({
      ...method,
      amount: sum(shops.map(({ payment }) => payment[index].amount)),
    })),
  }
}
