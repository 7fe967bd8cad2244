// Answers 买断订单跟踪 and 买断余额查询.
import { goodsAsked } from '../inventory/asked'
import { paged, refuse, type Request } from '../service'
import { shopsAsked, spanAsked } from './asked'
import { buyOutsOf, piecesOf, worth, type BuyOut } from './buyOuts'
import { yuan } from './views'

/** Filters by goods choose whole orders, since the deposit of an order can't be split. */
function asked(request: Request) {
  const { input, world } = request
  const { categoryIds, brandIds, unitIds, yearPropertyValueCode, seasonPropertyValueCode, sourceBillCode } = input
  const meant = new Set(
    goodsAsked(world, { categoryIds, brandIds, unitIds, yearPropertyValueCode, seasonPropertyValueCode }).map(
      ({ skuId }) => skuId,
    ),
  )
  const like = (text: unknown, ...values: string[]) =>
    !text || values.some((value) => value.toLowerCase().includes(String(text).toLowerCase()))
  return buyOutsOf(world, shopsAsked(request), spanAsked(input)).flatMap((order) => {
    const lines = order.lines.filter(
      ({ sku }) => like(input.productCode, sku.productCode) && like(input.barCode, sku.barcode),
    )
    const isMeant =
      like(input.billCode, order.billCode) &&
      like(sourceBillCode, order.billCode, ...order.receipts.map(({ billCode }) => billCode)) &&
      order.lines.some(({ sku }) => meant.has(sku.skuId))
    return isMeant && lines.length ? [{ ...order, lines }] : []
  })
}
const rowsOf = <Row>(rows: Row[], request: Request) => ({ pagedResultDtoList: paged(rows, request.input) })

/** One row for each shop, or for each order. */
export function tracking(request: Request) {
  const byOrder = Number(request.input.type) === 1
  const groups = new Map<string, BuyOut[]>()
  for (const order of asked(request)) {
    const key = byOrder ? order.billCode : String(order.shop.id)
    groups.set(key, [...(groups.get(key) ?? []), order])
  }
  return rowsOf(
    [...groups.values()].map((own) => {
      const [first] = own
      const lines = own.flatMap((order) => order.lines)
      const came = own.flatMap(({ receipts }) => receipts).flatMap((receipt) => receipt.lines)
      return {
        shopId: first.shop.id,
        shopName: first.shop.shopName,
        ...(byOrder && {
          billCode: first.billCode,
          buyOutName: first.name,
          billDate: new Date(first.at).toISOString(),
        }),
        orderCount: own.length,
        qty: piecesOf(lines),
        amount: yuan(worth(lines)),
        inQty: piecesOf(came),
        inAmount: yuan(worth(came)),
        notInQty: piecesOf(lines) - piecesOf(came),
      }
    }),
    request,
  )
}
export const trackingDetails = (request: Request) =>
  rowsOf(
    asked(request).flatMap(({ shop, billCode, name, lines, receipts }) =>
      lines.map(({ sku, qty, amount }) => {
        const inQty = piecesOf(
          receipts.flatMap((receipt) => receipt.lines).filter((line) => line.sku.skuId === sku.skuId),
        )
        return {
          shopId: shop.id,
          shopName: shop.shopName,
          billCode,
          buyOutName: name,
          skuId: sku.skuId,
          productName: sku.productName,
          productCode: sku.productCode,
          barCode: sku.barcode,
          specName: sku.specName,
          qty,
          amount: yuan(amount),
          inQty,
          notInQty: qty - inQty,
        }
      }),
    ),
    request,
  )

/** The payment dates of an order's receipts. Users only see their own orders. */
export function paymentDates(request: Request) {
  const order =
    buyOutsOf(request.world, shopsAsked({ ...request, input: {} }), { from: 0, until: Date.now() }).find(
      ({ billCode }) => billCode === request.input.billCode,
    ) ?? refuse('买断单不存在')
  return order.receipts.map(({ billCode, at, due }) => ({
    shopBillCode: order.billCode,
    billCode,
    effectTime: new Date(at).toISOString(),
    estimateTime: new Date(due).toISOString(),
  }))
}

/** The changes of the deposit. */
function movesOf({ ratio, lines, underway, receipts, at, billCode }: BuyOut) {
  const part = (amount: number) => Math.round((amount * ratio) / 100)
  // The last receipt takes what rounding has left.
  let sum = 0
  const next = (amount: number) => part((sum += amount)) - part(sum - amount)
  const moves = [
    { at, typeName: '买断收款', sourceBillCode: billCode, amount: part(worth(lines)) },
    ...receipts.map((receipt) => ({
      at: receipt.at,
      typeName: '入库核销',
      sourceBillCode: receipt.billCode,
      amount: -next(worth(receipt.lines)),
    })),
    ...(underway.length
      ? [{ at: Date.now(), typeName: '要货占用', sourceBillCode: billCode, amount: -next(worth(underway)) }]
      : []),
  ]
  let balance = 0
  return moves.map((move) => ({ ...move, balance: (balance += move.amount) }))
}
/** The figures of an order and its deposit. The last balance is what remains of the deposit. */
function figuresOf(order: BuyOut) {
  const moves = movesOf(order)
  const sum = (typeName: string) =>
    Math.abs(moves.filter((move) => move.typeName === typeName).reduce((all, { amount }) => all + amount, 0))
  return {
    butOutReceivedAmount: sum('买断收款'),
    occupyAmount: sum('要货占用'),
    rfoAmount: worth(order.underway) + worth(order.receipts.flatMap(({ lines }) => lines)),
    actualAmount: worth(order.receipts.flatMap(({ lines }) => lines)),
    writeOffAmount: sum('入库核销'),
    terminatedWriteOffAmount: 0,
    rtoAmount: 0,
    availableAmount: moves.at(-1)!.balance,
  }
}
type Figures = ReturnType<typeof figuresOf>
const inYuan = (figures: Figures) =>
  Object.fromEntries(Object.entries(figures).map(([name, cents]) => [name, yuan(cents)]))

export function balances(request: Request) {
  const groups = new Map<number, { order: BuyOut; sums: Figures }>()
  for (const order of asked(request)) {
    const own = figuresOf(order)
    const known = groups.get(order.shop.id)
    groups.set(order.shop.id, {
      order,
      sums: known
        ? (Object.fromEntries(
            Object.entries(own).map(([name, cents]) => [name, cents + known.sums[name as keyof Figures]]),
          ) as Figures)
        : own,
    })
  }
  return rowsOf(
    [...groups.values()].map(({ order: { shop }, sums }) => ({
      shopId: shop.id,
      shopName: shop.shopName,
      ouId: shop.ouId,
      sBillNo: '',
      ...inYuan(sums),
    })),
    request,
  )
}
export const orderBalances = (request: Request) =>
  rowsOf(
    asked(request).map((order) => ({
      shopId: order.shop.id,
      shopName: order.shop.shopName,
      sBillNo: order.billCode,
      ...inYuan(figuresOf(order)),
    })),
    request,
  )
export const transactions = (request: Request) =>
  paged(
    asked(request).flatMap((order) =>
      movesOf(order)
        .reverse()
        .map(({ at, typeName, sourceBillCode, amount, balance }, index) => ({
          id: `${order.billCode}-${index}`,
          shopId: order.shop.id,
          shopName: order.shop.shopName,
          sBillNo: order.billCode,
          createdTime: new Date(at).toISOString(),
          typeName,
          sourceBillCode,
          amount: yuan(amount),
          balanceAmount: yuan(balance),
        })),
    ),
    request.input,
  )
