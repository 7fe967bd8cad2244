import { payCodes } from './till/gateway'
import { pickUpOrders } from './bills/pickUp'
import { storageLocations } from './bills/storageLocations'
import { waves, type Wave } from './bills/wave'
import { openBookings } from './guider/bookings'
import { activityCodes } from './memberSystem/activityCodes'
import { sentCodes } from './memberSystem/operations'
import { members } from './memberSystem/people'
import type { World } from './world'
import { goods, type Sku } from './world/goods'

/** Keeps the first few of each group. */
function firstOf<T>(rows: T[], count: number, group: (row: T) => unknown) {
  const seen = new Map<unknown, number>()
  return rows.filter((row) => {
    const number = (seen.get(group(row)) ?? 0) + 1
    seen.set(group(row), number)
    return number <= count
  })
}

const isForFirstShop = ({ boxes }: Wave) => boxes.some(({ lines }) => lines.some(({ bill }) => bill.inStockId === 21))

/** What the simulated scanner can read: a few codes of each kind, with what they stand for. */
export function scannerCodes(world: World) {
  const { skus, uniqueCodes, batches } = goods(world)
  const bySku = new Map(skus.map((sku) => [sku.skuId, sku]))
  const row = (kind: string, { skuName: name }: Sku, code: string) => ({ kind, name, code })
  // Newcomers try the first wave in the first shop. Its newest one holds the first goods.
  const wavesToTry = [...waves(world)].reverse()
  wavesToTry.sort((one, other) => Number(isForFirstShop(other)) - Number(isForFirstShop(one)))
  const firstSizes = firstOf(skus, 2, (sku) => sku.productId)
  const delivered = wavesToTry.filter(isForFirstShop).flatMap(({ boxes }) => boxes.flatMap(({ lines }) => lines))
  return [
    ...skus
      .filter((sku) => firstSizes.includes(sku) || delivered.some(({ line }) => line.skuId === sku.skuId))
      .map((sku) => row('条码', sku, sku.barcode)),
    // Enough codes of each product to include every warehouse and pieces on their way.
    ...firstOf(uniqueCodes, 4, (unique) => `${bySku.get(unique.skuId)!.productId}/${unique.inventoryStatus}`).map(
      (unique) => row('唯一码', bySku.get(unique.skuId)!, unique.productUniqueCode),
    ),
    ...firstOf(batches, 1, (batch) => batch.skuId + batch.batchNo).map((batch) => {
      const sku = bySku.get(batch.skuId)!
      return row('批次码', sku, sku.barcode + batch.batchNo)
    }),
    ...payCodes.map(({ name, code }) => ({ kind: '付款码', name, code })),
    ...pickUpOrders(world).map(({ billCode: code }) => ({ kind: '单据', name: '拣货单', code })),
    ...wavesToTry.flatMap(({ waveNo, boxes }) => [
      { kind: '单据', name: '波次', code: waveNo },
      ...boxes.map(({ boxCode: code }) => ({ kind: '单据', name: `箱：${waveNo}`, code })),
    ]),
    ...storageLocations(world)
      .slice(0, 6)
      .map(({ locationCode: code }) => ({ kind: '单据', name: '储位', code })),
    ...members(world).map(({ memberName: name, cardCode: code }) => ({ kind: '会员', name, code })),
    ...members(world).flatMap(({ memberName, coupons }) =>
      coupons
        .filter(({ used }) => !used)
        .map(({ couponName, couponCode: code }) => ({ kind: '优惠券', name: `${memberName} ${couponName}`, code })),
    ),
    ...activityCodes(world)
      .filter(({ usage, until, shopId }) => !usage && until > Date.now() && !shopId)
      .map(({ memberName, activeName, luckCode: code }) => ({
        kind: '核销码',
        name: `${memberName} ${activeName}`,
        code,
      })),
    ...openBookings(world).map(({ memberName, serviceName, code }) => ({
      kind: '预约码',
      name: `${memberName} ${serviceName}`,
      code,
    })),
    ...[...sentCodes(world)].map(([name, code]) => ({ kind: '验证码', name, code })),
    { kind: '其他', name: '没有档案的条码', code: '6900000000000' },
  ]
}
