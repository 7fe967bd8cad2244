// Answers 店铺收款分析.
import { Plain, type Fields, type Method, type Request } from '../service'
import { kindName } from '../till/takings'
import { isMoney, paymentMethods } from '../till/tills'
import { shopsAsked } from './requestedShops'
import { paymentsOf } from './payments'
import { eachSale, type Asked } from './sums'
import { yuan } from './ratios'
import { momentOf } from '../world/clock'

/** The data warehouse has its own envelope for answers. */
export const inDataEnvelope =
  (method: Method): Method =>
  async (request) =>
    new Plain({ code: 200, message: '', data: await method(request) })

/** Requests name only organisations and shops, so the caller must check which of them the user may read. */
export const dataWarehouseQuestion = ({ input, ...request }: Request): Asked => ({
  shops: shopsAsked({ ...request, input: { ouIds: input.OuIds, shopIds: input.ShopIds } as Fields }),
  from: momentOf(input.Sdate),
  until: momentOf(input.Edate),
})

/** The payments by kind of money. */
export const payments = () =>
  [
    ...new Set(
      paymentMethods
        .filter(({ payTypeid }) => isMoney({ payTypeId: payTypeid }))
        .map(({ payTypeid }) => kindName(payTypeid)),
    ),
  ].map((paymentName, index) => ({ paymentCode: `K${index}`, paymentName }))

export function reconciled(request: Request) {
  const methods = payments()
  const sums = new Map<number, { shopName: string; shopId: number; total: number; paid: Map<string, number> }>()
  eachSale(request.world, dataWarehouseQuestion(request), (sale) => {
    const { id, shopName } = sale.shop
    const row = sums.get(id) ?? { shopName, shopId: id, total: 0, paid: new Map<string, number>() }
    for (const [payTypeId, amount] of paymentsOf(sale)) {
      row.total += amount
      row.paid.set(kindName(payTypeId), (row.paid.get(kindName(payTypeId)) ?? 0) + amount)
    }
    sums.set(id, row)
  })
  return [...sums.values()]
    .sort((one, other) => other.total - one.total)
    .map(({ total, paid, ...shop }) => ({
      ...shop,
      actualPayamount: yuan(total),
      payment: methods
        .filter(({ paymentName }) => paid.has(paymentName))
        .map(({ paymentCode, paymentName }) => ({ paymentCode, amount: yuan(paid.get(paymentName)!) })),
    }))
}

/** All shops of an organisation. */
export const shopIds = ({ input, ...request }: Request) => ({
  result: shopsAsked({ ...request, input: { ouIds: input.OuIds } as Fields }).map(({ id, shopName, shopCode }) => ({
    id,
    shopName,
    shopCode,
  })),
})
