import { billCode, next } from '../engine/bills'
import { owns } from '../engine/ownership'
import { goodsOf, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { goods } from '../world/goods'
import type { Account } from '../world/people'

interface ReplenishLine {
  id: number
  shopId: number
  billCode: string
  skuId: number
  qty: number
  /** The quantity that the system proposes. */
  suggestQty: number
}

export interface Replenishment {
  id: number
  billCode: string
  createDate: string
  /** The shops that have answered. */
  answeredShopIds: number[]
  lines: ReplenishLine[]
}

function demoOrders(world: World): Replenishment[] {
  const { skus } = goods(world)
  return [5, 1].map((daysAgo) => {
    const time = new Date(Date.now() - daysAgo * 86_400_000)
    const order = {
      id: next(world, 'bill', 5001),
      billCode: billCode(world, 'BH', time),
      createDate: time.toISOString(),
      answeredShopIds: daysAgo > 3 ? [11, 12] : [],
    }
    const lines = [11, 12].flatMap((shopId) =>
      [0, 1, 9, 15, 31].map((article, index) => ({
        id: next(world, 'line', 70_001),
        shopId,
        billCode: order.billCode,
        skuId: skus[article].skuId,
        qty: 4 + index,
        suggestQty: 4 + index,
      })),
    )
    return { ...order, lines }
  })
}

/** Proposed deliveries to the shops, which may change them. */
const replenishments = (world: World) => world.keep('replenishments', () => demoOrders(world))

export const findReplenishment = (world: World, id: unknown) =>
  replenishments(world).find((order) => order.id === Number(id)) ?? refuse('单据不存在或已被删除')

/** An order is listed once for each of its shops. */
export const replenishRows = (world: World) =>
  replenishments(world).flatMap((order) =>
    [...new Set(order.lines.map((line) => line.shopId))].map((shopId) => {
      const status = order.answeredShopIds.includes(shopId) ? 1 : 0
      return {
        id: order.id,
        shopId,
        billCode: order.billCode,
        createDate: order.createDate,
        createdTime: order.createDate,
        ouId: world.group.ouId,
        ouName: world.group.ouName,
        shopName: world.shops.find((shop) => shop.id === shopId)!.shopName,
        status,
        statusName: status ? '已提交' : '未提交',
        qty: total(
          order.lines.filter((line) => line.shopId === shopId),
          'qty',
        ),
      }
    }),
  )

export function replenishLines(world: World, id: unknown, shopId: unknown) {
  const lines = findReplenishment(world, id).lines.filter((line) => line.shopId === Number(shopId))
  return lines.map((line) => {
    const { barcode: _barcode, ...sku } = goodsOf(world, line)
    return { ...sku, ...line, isChange: false }
  })
}

/** Saves only the quantities that a shop has changed, because a colleague may have changed others. */
export function answerReplenishment(world: World, user: Account, rows: Fields[]) {
  const changes = rows.map((row) => {
    const order =
      replenishments(world).find(({ lines }) => lines.some((line) => line.id === Number(row.id))) ??
      refuse('单据不存在或已被删除')
    const line = order.lines.find(({ id }) => id === Number(row.id))!
    const qty = Number(row.qty)
    if (!owns({ user, world }, line)) refuse('您没有该店铺的权限')
    if (!Number.isInteger(qty) || qty < 0) refuse('明细数量必须是不小于0的整数')
    return { order, line, qty, isChange: !!row.isChange }
  })
  for (const { order, line, qty, isChange } of changes) {
    if (isChange) line.qty = qty
    if (!order.answeredShopIds.includes(line.shopId)) order.answeredShopIds.push(line.shopId)
  }
}
