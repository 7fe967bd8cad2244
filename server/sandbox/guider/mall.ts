import { Hono } from 'hono'
import { qrPicture } from '../printService/codes/qrPicture'
import { stock } from '../engine/stock'
import { grouped } from '../inventory/grouped'
import { catalogue } from '../world/catalogue'
import { pictureOf } from '../world/goodsPictures'
import type { World } from '../world'
import { employees } from '../world/employees'
import { knownTo } from './customers'
import { employeeOf, guideIn } from './guides'
import { mallOrders, orderCounts } from './mallOrders'
import type { MallRequest } from './mallRequest'

/** What a customer has looked at in the mall, by day. */
function track({ world, guideId, form, page, origin }: MallRequest) {
  const customer = knownTo(world, guideId).find(({ cardCode }) => cardCode && cardCode === form.card_no)
  if (!customer) return { error: '查无此会员' }
  if (page > 3 || !customer.purchases) return {}
  const products = [...new Map(catalogue(world).skus.map((sku) => [sku.productId, sku])).values()]
  const days = [0, 1].map((index) =>
    new Date(Date.now() - ((page - 1) * 2 + index) * 2 * 86_400_000).toISOString().slice(0, 10),
  )
  return Object.fromEntries(
    days.map((day, index) => [
      day,
      [0, 1, 2].map((place) => {
        const { productId, productName, retailPrice } =
          products[(customer.id + page * 5 + index * 3 + place) % products.length]
        return {
          goods_image: `${origin}/pictures/${pictureOf(productId)}`,
          goods_name: productName,
          goods_price: retailPrice.toFixed(2),
        }
      }),
    ]),
  )
}

/** The stock of the named shop, or of all shops. */
function shopProducts({ world, form }: MallRequest) {
  const code = form.shop_code || form.yun_shop_id
  const pieces = new Map<number, number>()
  for (const { stockId } of world.shops.filter(({ shopCode }) => !code || shopCode === code))
    for (const [skuId, qty] of stock(world).qtyBySku(stockId)) pieces.set(skuId, (pieces.get(skuId) ?? 0) + qty)
  const products = grouped(
    catalogue(world).skus.filter(
      ({ skuId, productName }) => pieces.has(skuId) && productName.includes(form.goods_name ?? ''),
    ),
    ({ productId }) => productId,
  )
  return [...products.values()].map((skus) => ({
    ...skus[0],
    goods_storage: skus.reduce((sum, { skuId }) => sum + pieces.get(skuId)!, 0),
  }))
}

/** The goods of the mall, ten on a page. */
function getGoodsList(request: MallRequest) {
  const { page, origin } = request
  const products = shopProducts(request)
  const goods_list = products
    .slice((page - 1) * 10, page * 10)
    .map(({ productId, productName, retailPrice, goods_storage }) => ({
      goods_commonid: String(productId),
      goods_name: productName,
      goods_price: retailPrice.toFixed(2),
      goods_storage,
      goods_image_url: `${origin}/pictures/${pictureOf(productId)}`,
      goods_url: `${origin}/mall/goods/${productId}`,
    }))
  return { goods_list, count_info: { hasmore: products.length > page * 10 ? 1 : 0 } }
}
/** Goods that are almost sold out: only the shop's safety stock is left. */
function goods_safety_stock(request: MallRequest) {
  const { form } = request
  const products = shopProducts(request)
    .map(({ productName, retailPrice, goods_storage }) => ({
      goods_name: productName,
      goods_price: retailPrice.toFixed(2),
      goods_storage,
      safety_storage: 10,
      is_sold_out: goods_storage <= 10,
    }))
    .filter(({ is_sold_out }) => !Number(form.storage_type) || is_sold_out === (form.storage_type === '1'))
  const size = Number(form.page_limit) || 20
  const page = Number(form.page_num) || 1
  return { goods_list: products.slice((page - 1) * size, page * size), count: products.length }
}
const activities = [
  ['冬装新品会', '12 月 26 日至 28 日，到店试穿有礼'],
  ['会员日双倍积分', '每月 28 日，全场双倍积分'],
  ['旧衣换新', '带一件旧大衣来，新款立减 100 元'],
]
const getSpecialList = ({ form, origin }: MallRequest) => ({
  special_list: activities
    .map(([special_title, special_desc], index) => ({
      special_id: String(301 + index),
      special_title,
      special_desc,
      special_image: `${origin}/pictures/${pictureOf(1001 + index)}`,
    }))
    .filter(({ special_title }) => special_title.includes(form.special_title ?? '')),
  count_info: { hasmore: 0 },
})
/** The shops in which a guide works. */
function getEmployeeInfo({ world, guideId }: MallRequest) {
  const shopIds = employeeOf(world, guideId)?.shopIds ?? []
  return {
    employeeShops: world.shops
      .filter(({ id }) => shopIds.includes(id))
      .map(({ id, shopName, shopCode }) => ({ shop_id: String(id), shop_name: shopName, shop_code: shopCode })),
  }
}

/** The operations by name: `openOperations` are for everybody, `guideOperations` need a guide's token. */
const openOperations: Record<string, (request: MallRequest) => object> = {
  getGoodsList,
  goods_safety_stock,
  get_orderRefund_count: (request) =>
    orderCounts({
      ...request,
      guideId: employees(request.world).find(({ employeeCode }) => employeeCode === request.form.sales_id)?.id ?? 0,
    }),
}
const guideOperations: Record<string, (request: MallRequest) => object> = {
  getSpecialList,
  getEmployeeInfo,
  ...mallOrders,
  my_track: track,
}

/** The online mall is a separate program: it takes forms, and reports errors with status 200. */
export function mall(world: World) {
  const app = new Hono()
  app.all('/mobile/index.php', async (context) => {
    const query = context.req.query()
    const form = {
      ...query,
      ...(context.req.method === 'POST' ? ((await context.req.parseBody()) as MallRequest['form']) : {}),
    }
    const run = openOperations[query.op] ?? guideOperations[query.op]
    if (!run) {
      console.warn(`sandbox: the mall has no ${query.op}`)
      return context.json({ code: 404, datas: { error: '接口不存在' } })
    }
    const guide = guideIn(world, context.req.raw.headers)
    if (!openOperations[query.op] && !guide) return context.json({ code: 400, login: '0', datas: { error: '请登录' } })
    const datas = run({
      world,
      guideId: guide?.id ?? 0,
      form,
      page: Number(query.curpage ?? 1),
      origin: new URL(context.req.url).origin,
    })
    // `hasmore` is beside the data, not in it.
    const { hasmore, ...data } = datas as { hasmore?: boolean }
    const answer = { code: 'error' in datas ? 400 : 200, datas: data, ...(hasmore !== undefined && { hasmore }) }
    // The answer is JSON, but is sent as HTML, as such malls do.
    return context.html(JSON.stringify(answer))
  })
  /** The QR code by which a customer gets this guide. */
  app.get('/guides/:id', (context) => {
    const picture = qrPicture(
      `${new URL(context.req.url).origin}/sandbox/phone/?guide=${parseInt(context.req.param('id'))}`,
    )
    return picture
      ? context.body(Buffer.from(picture, 'base64'), 200, { 'Content-Type': 'image/png' })
      : context.notFound()
  })
  return app
}
