import { dayOf, dayText } from '../world/clock'
import { inDataEnvelope } from '../book/dataWarehouse'
import { seriesOf } from '../book/goods'
import { like } from '../engine/list'
import { stock } from '../engine/stock'
import { Plain, type Method, type Request } from '../service'
import { heldQty } from '../till/holds'
import { promotions, type Promotion } from '../till/promotions/activities'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { mayLookInto, stocksAsked } from './requestedStocks'
import { onTheWay } from './available'

const recordOf = (sku: Sku) => ({
  skuId: sku.skuId,
  skcName: sku.productName,
  skcCode: sku.barcode,
  productCode: sku.productCode,
  retailPrice: sku.retailPrice,
  brandName: sku.brandName,
  kindName: sku.categoryName,
  seriesName: seriesOf(sku).seriesName,
  itemName: '休闲',
  modelName: '常规',
  contactName: sku.supplierName,
  year: sku.saleDate.startsWith('0001') ? '' : sku.saleDate.slice(0, 4),
  seasonName: sku.basProductPropertyRpcDtos[0]?.propertyValueName ?? '',
  unitName: sku.unitName,
  specifications: sku.specName,
  skuSize: sku.sizeName,
})
const skuAsked = ({ input, world }: Request) => catalogue(world).sku([input.skuId].flat()[0])

export const findGoods: Method = inDataEnvelope(({ input, world }) => {
  const found = catalogue(world).skus.filter(
    (sku) =>
      !sku.serviceProductEnabled && like('productName', 'productCode', 'skuCode', 'barcode')(sku, input.productQuery),
  )
  const [page, size] = [Number(input.page), Number(input.size)]
  return { list: found.slice((page - 1) * size, page * size).map(recordOf), total: found.length }
})

/** The stock of a product by warehouse, and its sum. */
export const stockOfGoods: Method = inDataEnvelope((request) => {
  const { world, input } = request
  const sku = skuAsked(request)
  const qtyOnTheWay = onTheWay(world)
  const rows = stocksAsked({ ...request, input: { stockIds: input.stockIds } }, mayLookInto).map(
    ({ id, stockName }) => {
      const [qty, occupyQty] = [stock(world).qty(id, sku.skuId), heldQty(world, { skuId: sku.skuId, stockId: id })]
      return { stockName, qty, occupyQty, availableQty: qty - occupyQty, transitQty: qtyOnTheWay(id, sku.skuId) }
    },
  )
  const sum = (field: 'qty' | 'occupyQty' | 'availableQty' | 'transitQty') =>
    rows.reduce((total, row) => total + row[field], 0)
  return {
    sku: [recordOf(sku)],
    stock: rows.filter((row) => row.qty || row.transitQty).sort((one, other) => other.availableQty - one.availableQty),
    stocktotal: [
      {
        stockName: '合计',
        qty: sum('qty'),
        occupyQty: sum('occupyQty'),
        availableQty: sum('availableQty'),
        transitQty: sum('transitQty'),
      },
    ],
  }
})
export const goodsDetails: Method = inDataEnvelope((request) => [recordOf(skuAsked(request))])

/** The till's promotions: 1 of single goods, 2 of the whole order, 3 exchanges. */
const rulesByType: Record<number, (one: Promotion, productId: number) => boolean> = {
  1: (one, id) => one.activityTypeId === 1 && !one.exchange && !!one.productIds?.includes(id),
  2: (one) => one.activityTypeId === 2,
  3: (one, id) => !!one.exchange && !!one.productIds?.includes(id),
}
export const promotionsOfGoods: Method = inDataEnvelope((request) => {
  const { productId, retailPrice } = skuAsked(request)
  return promotions(request.world)
    .filter((one) => rulesByType[Number(request.input.activityType)](one, productId))
    .map(({ activityName, activityCode, effectiveStart, effectiveEnd, threshold, exchange, price, excludes }) => ({
      activityName,
      activityCode,
      effectiveDate: [effectiveStart, effectiveEnd].map((time) => dayText(dayOf(Date.parse(time)))).join(' 至 '),
      applyCrowd: '全部顾客',
      actDescription: excludes ? '不可与优惠券、积分同用' : '结算时自动计算',
      ...(threshold && {
        promotionMode: '满减',
        wholeActTitle: `满 ${threshold.from} 元`,
        wholeActName: `减 ${threshold.less} 元`,
      }),
      ...(exchange && { exchRule: '加价换购', exchName: `${Math.min(...exchange.map((one) => one.price))} 元起` }),
      ...(price && { discountAmount: JSON.stringify([{ name: '每件', price: `¥${price(retailPrice).toFixed(2)}` }]) }),
    }))
})

/** The commission is a part of the price for coats, and one yuan for other pieces. */
export const commissionsOfGoods: Method = ({ input, world }) => {
  const sku = catalogue(world).skus.find(({ productCode }) => productCode === input.productCode)
  const scheme = (
    tacticCode: string,
    tacticName: string,
    itemCode: string,
    itemName: string,
    drawValue: number,
    month: string,
  ) => ({
    tacticCode,
    tacticName,
    itemCode,
    itemName,
    drawValue,
    tacticDate: `2026-${month}-01 至 2027-12-31`,
    checkTime: `2026-${month}-01T02:00:00Z`,
  })
  const coats = sku?.categoryId === 3 ? [scheme('YJ02', '外套提成', 'PercentAmount', '销售提成', 0.035, '09')] : []
  return new Plain({
    code: 200,
    message: '',
    data: sku ? [scheme('YJ01', '单件奖励', 'FixedAmount', '单件奖励', 1, '03'), ...coats] : [],
  })
}
