import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { fileURLToPath } from 'node:url'
import { Refusal } from '../service'
import { foodOrders, menu, messages, orderFood } from '../till/foodOrders'
import { counters } from '../till/tills'
import type { World } from '../world'

/** The phone of a guest at a table, at /sandbox/guest/: the counter's menu, the guest's orders, and what the chain writes back. */
export function guestsPhone(world: World) {
  const app = new Hono()
  app.get('/menu', (context) =>
    context.json({
      counters: counters(world).map(({ id, counterName, shopID }) => ({
        id,
        name: `${world.shops.find((shop) => shop.id === shopID)?.shopName} ${counterName}`,
      })),
      classes: menu(world),
    }),
  )
  app.get('/orders/:mobile', (context) => {
    const mobile = context.req.param('mobile')
    const own = foodOrders(world).filter(({ memberMobile }) => memberMobile === mobile)
    return context.json({
      orders: own.map(({ billCode, ticketNo, payamount }) => ({ billCode, ticketNo, payamount })).reverse(),
      messages: messages(world)
        .filter((message) => message.mobile === mobile)
        .reverse(),
    })
  })
  app.post('/orders', async (context) => {
    try {
      const { billCode, ticketNo, payamount } = orderFood(world, await context.req.json())
      return context.json({ billCode, ticketNo, payamount })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return context.json({ refused: error.message })
    }
  })
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get('/*', serveStatic({ root, rewriteRequestPath: (path) => path.replace(/^\/sandbox\/guest/, '') || '/' }))
  return app
}
