import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { fileURLToPath } from 'node:url'
import { payCodes, refunded, trades } from '../till/gateway'
import type { World } from '../world'

/** The phone of a buyer, at /sandbox/phone/: his payment codes, and what he was asked to pay. */
export function buyersPhone(world: World) {
  const app = new Hono()
  app.get('/codes', (context) => context.json(payCodes))
  app.get('/trades', (context) =>
    context.json(trades(world).slice(-30).map((trade) => ({ ...trade, refunded: refunded(trade) })).reverse()),
  )
  app.post('/trades/:number/:answer', (context) => {
    const trade = trades(world).find(({ number }) => number === context.req.param('number'))
    if (trade?.state === 'WAIT_BUYER_PAY') trade.state = context.req.param('answer') === 'pay' ? 'SUCCESS' : 'TRADE_FAIL'
    return context.json(trade ?? null)
  })
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get('/*', serveStatic({ root, rewriteRequestPath: (path) => path.replace(/^\/sandbox\/phone/, '') || '/' }))
  return app
}
