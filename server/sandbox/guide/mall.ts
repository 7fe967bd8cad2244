import { Hono } from 'hono'
import { qrPicture } from '../printService/codes/qrPicture'
import { catalogue } from '../world/catalogue'
import { pictureOf } from '../till/goodsPictures'
import type { World } from '../world'
import { customersOf } from './customers'
import { guideIn } from './guides'

type Form = Record<string, string>
interface Asked {
  world: World
  /** Whose token it is; nobody's where anybody may ask. */
  guideId: number
  form: Form
  page: number
  origin: string
}

/** What a customer has looked at in the mall, by day. */
function track({ world, guideId, form, page, origin }: Asked) {
  const customer = customersOf(world, guideId).find(({ cardCode }) => cardCode && cardCode === form.card_no)
  if (!customer) return { error: '查无此会员' }
  if (page > 3 || !customer.purchases) return {}
  const products = [...new Map(catalogue(world).skus.map((sku) => [sku.productId, sku])).values()]
  const days = [0, 1].map((index) => new Date(Date.now() - ((page - 1) * 2 + index) * 2 * 86_400_000).toISOString().slice(0, 10))
  return Object.fromEntries(days.map((day, index) => [day, [0, 1, 2].map((place) => {
    const { productId, productName, retailPrice } = products[(customer.id + page * 5 + index * 3 + place) % products.length]
    return { goods_image: `${origin}/pictures/${pictureOf(productId)}`, goods_name: productName, goods_price: retailPrice.toFixed(2) }
  })]))
}

/** By operation: those that anybody may ask, and those that want the guide's token. */
const open: Record<string, (asked: Asked) => object> = { get_orderRefund_count: () => ({ order_total: '6', refund_total: '1' }) }
const own: Record<string, (asked: Asked) => object> = {
  get_order_refund_count: () => ({ wait_delivery_order: 3, wait_refund_return_finish: 1, wait_refund: 1, wait_return: 0 }),
  my_track: track,
}

/** The online mall: a program of its own, which takes forms and says with a good status what is wrong. */
export function mall(world: World) {
  const app = new Hono()
  app.all('/mobile/index.php', async (context) => {
    const query = context.req.query()
    const form = { ...query, ...(context.req.method === 'POST' ? ((await context.req.parseBody()) as Form) : {}) }
    const run = open[query.op] ?? own[query.op]
    if (!run) {
      console.warn(`sandbox: the mall has no ${query.op}`)
      return context.json({ code: 404, datas: { error: '接口不存在' } })
    }
    const guide = guideIn(world, context.req.raw.headers)
    if (!open[query.op] && !guide) return context.json({ code: 400, login: '0', datas: { error: '请登录' } })
    const datas = run({ world, guideId: guide?.id ?? 0, form, page: Number(query.curpage ?? 1), origin: new URL(context.req.url).origin })
    return context.json({ code: 'error' in datas ? 400 : 200, datas })
  })
  /** The code with which a customer becomes a guide's. */
  app.get('/guides/:id', (context) => {
    const picture = qrPicture(`${new URL(context.req.url).origin}/sandbox/phone/?guide=${parseInt(context.req.param('id'))}`)
    return picture ? context.body(Buffer.from(picture, 'base64'), 200, { 'Content-Type': 'image/png' }) : context.notFound()
  })
  return app
}
