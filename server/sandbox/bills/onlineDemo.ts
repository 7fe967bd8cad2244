import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { members } from '../memberSystem/people'
import type { World } from '../world'
import { goods } from '../world/goods'
import type { OnlineLine, OnlineOrder } from './onlineTypes'

interface Demo extends Partial<Omit<OnlineOrder, 'lines' | 'soDate'>> {
  hoursAgo: number
  platformId: number
  /** Plain goods by number, "unique" and "batch" for special ones. Goods named twice get a second line as a gift. */
  pieces: [goods: number | 'unique' | 'batch', qty: number][]
}

const carrier = { distributionModeid: 1 }
const pickUp = { distributionModeid: 3, dispatchStatus: 2 }

const orders: Demo[] = [
  {
    hoursAgo: 130,
    platformId: 0,
    pieces: [[5, 1]],
    isShipped: true,
    isReviewed: true,
    dispatchStatus: 2,
    waybillCode: 'XD20260018',
    logisticsId: 801,
  },
  {
    hoursAgo: 50,
    platformId: 80,
    pieces: [[6, 2]],
    isShipped: true,
    isReviewed: true,
    dispatchStatus: 2,
    waybillCode: 'XD20260019',
    logisticsId: 801,
  },
  { hoursAgo: 30, platformId: 101, pieces: [[4, 1]], dispatchStatus: 2, ...carrier },
  { hoursAgo: 26, platformId: 27, pieces: [['batch', 2]], dispatchStatus: 2, logisticsId: 802 },
  { hoursAgo: 22, platformId: 14, pieces: [[3, 1]], ...pickUp, pickupCode: '553108' },
  {
    hoursAgo: 20,
    platformId: 0,
    pieces: [
      [2, 1],
      [3, 1],
    ],
    ...pickUp,
    pickupCode: '668812',
    isReviewed: true,
  },
  { hoursAgo: 9, platformId: 2, pieces: [[1, 2]], deliveryStockId: 20, dispatchStatus: 2 },
  { hoursAgo: 7, platformId: 0, pieces: [[1, 1]], deliveryStockId: 22 },
  { hoursAgo: 5, platformId: 79, pieces: [[2, 1]], dispatchStatus: 2, reveals: false },
  {
    hoursAgo: 4,
    platformId: 80,
    pieces: [
      [1, 1],
      [4, 1],
    ],
  },
  { hoursAgo: 3, platformId: 4, pieces: [[3, 2]] },
  {
    hoursAgo: 1,
    platformId: 0,
    pieces: [
      [0, 1],
      [0, 1],
      ['unique', 1],
    ],
  },
]

const people = [
  '沈若溪',
  '顾长风',
  '叶知秋',
  '陆明远',
  '许南乔',
  '程晓鸥',
  '白露',
  '韩一诺',
  '秦悦',
  '宋之遥',
  '邵清和',
  '江晚晴',
]

/** Orders that wait to be sent, most of them from the first shop, and some that were sent. */
export function demoOrders(world: World): OnlineOrder[] {
  const { skus } = goods(world)
  const shopStock = world.shops[0].stockId
  const plain = skus.filter(
    (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled,
  )
  const special = { unique: skus.find((sku) => sku.uniqueMgt)!, batch: skus.find((sku) => sku.lotMgt)! }
  const skusInStock = plain.filter(
    (sku) => stock(world).qty(shopStock, sku.skuId) > 3 && stock(world).qty(22, sku.skuId),
  )

  return orders.map(({ hoursAgo, pieces, ...orderFields }, index) => {
    const time = new Date(Date.now() - hoursAgo * 3_600_000)
    const lines = pieces.map(([which, qty], at): OnlineLine => {
      const sku = typeof which === 'number' ? skusInStock[which] : special[which]
      const isGift = pieces.findIndex(([other]) => other === which) < at
      return {
        seq: at + 1,
        skuId: sku.skuId,
        qty,
        checkQty: orderFields.isReviewed ? qty : 0,
        codes: [],
        batches: [],
        payPrice: isGift ? 0 : Math.round(sku.retailPrice * 0.9),
        location: `A${1 + (sku.productId % 6)}-${String(sku.skuId % 20).padStart(2, '0')}`,
      }
    })
    const isOwn = !orderFields.platformId
    return {
      id: next(world, 'bill', 5001),
      billCode: billCode(world, 'FH', time),
      billTypeId: isOwn ? 204 : 201,
      soDate: time.toISOString(),
      transCode: isOwn ? '' : `${orderFields.platformId}${720_000 + index};${orderFields.platformId}${730_000 + index}`,
      reveals: true,
      receiver: {
        name: people[index],
        mobile: `1360000${1100 + index}`,
        address: `湖墅南路 ${180 + index} 号 ${index + 1} 幢 ${index + 2}01 室`,
      },
      shopId: isOwn ? world.shops[index % 3].id : 0,
      deliveryStockId: shopStock,
      distributionModeid: 1,
      dispatchStatus: 1,
      isReviewed: false,
      isShipped: false,
      isCancelled: false,
      waybillCode: '',
      logisticsId: '',
      deliverer: null,
      pickupCode: '',
      certificates:
        orderFields.platformId === 14
          ? [
              {
                id: 1,
                soId: 0,
                certificateType: 4,
                certificateTypeName: '居民身份证',
                certificateCode: '330105199001011234',
                certificateName: people[index],
                certificateMobile: '13600001104',
              },
            ]
          : [],
      printCount: 0,
      // Only orders of the retailer's own mall name the member.
      ...(isOwn && { memberCode: members(world)[index % 2].cardCode }),
      ...(orderFields.isShipped && { doDate: new Date(time.getTime() + 3_600_000).toISOString() }),
      ...orderFields,
      lines,
    }
  })
}
