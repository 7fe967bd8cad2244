import { refuse } from '../service'
import { money } from '../engine/views'
import { goods } from '../world/goods'
import type { World } from '../world'

/** A buy-out scheme: the goods, their part of the retail price, and the warehouses that send them. */
interface Scheme {
  id: number
  buyOutCode: string
  buyOutName: string
  /** With type 2 the order names the warehouse that sends the goods. */
  buyOutTypeid: number
  buyOutTypeName: string
  payTypeid: number
  payTypeName: string
  payRatio: number
  rate: number
  productIds: number[]
  stockIds: number[]
}

const schemes: Scheme[] = [
  {
    id: 701,
    buyOutCode: 'MF2601',
    buyOutName: '春季基础款买断',
    buyOutTypeid: 1,
    buyOutTypeName: '普通买断',
    payTypeid: 1,
    payTypeName: '预付',
    payRatio: 30,
    rate: 0.45,
    productIds: [1001, 1002, 1004, 1006, 1008],
    stockIds: [],
  },
  {
    id: 702,
    buyOutCode: 'MF2602',
    buyOutName: '过季外套买断',
    buyOutTypeid: 2,
    buyOutTypeName: '指定仓买断',
    payTypeid: 2,
    payTypeName: '月结',
    payRatio: 100,
    rate: 0.3,
    productIds: [1003, 1013, 1014],
    stockIds: [20],
  },
]

export const buyOutSchemes = () =>
  schemes.map(({ rate: _rate, productIds: _products, stockIds: _stocks, ...scheme }) => scheme)

export const schemeOf = (id: unknown) => schemes.find((scheme) => scheme.id === Number(id)) ?? refuse('请选择买断方案')

export function schemeGoods(world: World, id: unknown) {
  const { productIds, rate } = schemeOf(id)
  return productIds.map((productId) => ({
    productId,
    buyOutPrice: money(goods(world).skus.find((sku) => sku.productId === productId)!.retailPrice * rate),
  }))
}
