// Answers 买断订单跟踪 and 买断余额查询.
import { goodsAsked } from '../inventory/requestedStocks'
import { paged, refuse, type Request } from '../service'
import { shopsAsked, spanAsked } from './requestedShops'
import { buyOutsOf, piecesOf, worth, type BuyOut } from './buyOuts'
import { yuan } from './ratios'

/** Filters by goods choose whole orders, since the deposit of an order can't be split. */
function buyOutsAsked(request: Request) {
  const { input, world } = request
  const { categoryIds, brandIds, unitIds, yearPropertyValueCode, seasonPropertyValueCode, sourceBillCode } = input
  const skuIds = new Set(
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
      order.lines.some(({ sku }) => skuIds.has(sku.skuId))
    return isMeant && lines.length ? [{ ...order, lines }] : []
  })
}
const rowsOf = <Row>(rows: Row[], request: Request) => ({ pagedResultDtoList: paged(rows, request.input) })

/** One row for each shop, or for each order. */
export function tracking(request: Request) {
  const byOrder = Number(request.input.type) === 1
  const groups = new Map<string, BuyOut[]>()
  for (const order of buyOutsAsked(request)) {
    const key = byOrder ? order.billCode : String(order.shop.id)
    groups.set(key, [...(groups.get(key) ?? []), order])
  }
  return rowsOf(
    [...groups.values()].map((orders) => {
      const [first] = orders
      const lines = orders.flatMap((order) => order.lines)
      const receivedLines = orders.flatMap(({ receipts }) => receipts).flatMap((receipt) => receipt.lines)
      return {
        shopId: first.shop.id,
        shopName: first.shop.shopName,
        ...(byOrder && {
          billCode: first.billCode,
          buyOutName: first.name,
          billDate: new Date(first.orderedAt).toISOString(),
        }),
        orderCount: orders.length,
        qty: piecesOf(lines),
        amount: yuan(worth(lines)),
        inQty: piecesOf(receivedLines),
        inAmount: yuan(worth(receivedLines)),
        notInQty: piecesOf(lines) - piecesOf(receivedLines),
      }
    }),
    request,
  )
}
export const trackingDetails = (request: Request) =>
  rowsOf(
    buyOutsAsked(request).flatMap(({ shop, billCode, name, lines, receipts }) =>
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
  return order.receipts.map(({ billCode, receivedAt, dueAt }) => ({
    shopBillCode: order.billCode,
    billCode,
    effectTime: new Date(receivedAt).toISOString(),
    estimateTime: new Date(dueAt).toISOString(),
  }))
}

/** The changes of the deposit. */
function depositMovesOf({ ratio, lines, underway, receipts, orderedAt, billCode }: BuyOut) {
  const depositOf = (amount: number) => Math.round((amount * ratio) / 100)
  // The last receipt takes what rounding has left.
  let sum = 0
  const nextDepositPart = (amount: number) => depositOf((sum += amount)) - depositOf(sum - amount)
  const depositMoves = [
    { at: orderedAt, typeName: '买断收款', sourceBillCode: billCode, amount: depositOf(worth(lines)) },
    ...receipts.map((receipt) => ({
      at: receipt.receivedAt,
      typeName: '入库核销',
      sourceBillCode: receipt.billCode,
      amount: -nextDepositPart(worth(receipt.lines)),
    })),
    ...(underway.length
      ? [{ at: Date.now(), typeName: '要货占用', sourceBillCode: billCode, amount: -nextDepositPart(worth(underway)) }]
      : []),
  ]
  let balance = 0
  return depositMoves.map((move) => ({ ...move, balance: (balance += move.amount) }))
}
/** The figures of an order and its deposit. The last balance is what remains of the deposit. */
function figuresOf(order: BuyOut) {
  const depositMoves = depositMovesOf(order)
  const sum = (typeName: string) =>
    Math.abs(depositMoves.filter((move) => move.typeName === typeName).reduce((all, { amount }) => all + amount, 0))
  return {
    butOutReceivedAmount: sum('买断收款'),
    occupyAmount: sum('要货占用'),
    rfoAmount: worth(order.underway) + worth(order.receipts.flatMap(({ lines }) => lines)),
    actualAmount: worth(order.receipts.flatMap(({ lines }) => lines)),
    writeOffAmount: sum('入库核销'),
    terminatedWriteOffAmount: 0,
    rtoAmount: 0,
    availableAmount: depositMoves.at(-1)!.balance,
  }
}
type Figures = ReturnType<typeof figuresOf>
const inYuan = (figures: Figures) =>
  Object.fromEntries(Object.entries(figures).map(([name, cents]) => [name, yuan(cents)]))

export function balances(request: Request) {
  const groups = new Map<number, { order: BuyOut; sums: Figures }>()
  for (const order of buyOutsAsked(request)) {
    const figures = figuresOf(order)
    const group = groups.get(order.shop.id)
    groups.set(order.shop.id, {
      order,
      sums: group
        ? (Object.fromEntries(
            Object.entries(figures).map(([name, cents]) => [name, cents + group.sums[name as keyof Figures]]),
          ) as Figures)
        : figures,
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
    buyOutsAsked(request).map((order) => ({
      shopId: order.shop.id,
      shopName: order.shop.shopName,
      sBillNo: order.billCode,
      ...inYuan(figuresOf(order)),
    })),
    request,
  )
export const transactions = (request: Request) =>
  paged(
    buyOutsAsked(request).flatMap((order) =>
      depositMovesOf(order)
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
