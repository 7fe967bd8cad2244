import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { fileURLToPath } from 'node:url'
import { employeeOf } from '../guider/guides'
import { plainText, latestFirst, talksOf } from '../guider/talks'
import { payCodes, refunded, trades } from '../till/gateway'
import type { World } from '../world'

/** A buyer's phone, at /sandbox/phone/: its payment codes, the amounts to pay, and the messages of the buyer's guide. */
export function buyersPhone(world: World) {
  const app = new Hono()
  app.get('/codes', (context) => context.json(payCodes))
  app.get('/trades', (context) =>
    context.json(
      trades(world)
        .slice(-30)
        .map((trade) => ({ ...trade, refunded: refunded(trade) }))
        .reverse(),
    ),
  )
  app.post('/trades/:number/:answer', (context) => {
    const trade = trades(world).find(({ number }) => number === context.req.param('number'))
    if (trade?.state === 'WAIT_BUYER_PAY')
      trade.state = context.req.param('answer') === 'pay' ? 'SUCCESS' : 'TRADE_FAIL'
    return context.json(trade ?? null)
  })
  app.get('/talks', (context) => {
    const talks = world.accounts.flatMap(({ employeeId }) => talksOf(world, employeeId))
    return context.json(
      latestFirst(talks)
        .slice(0, 12)
        .map(({ openId, customer, employeeId, messages }) => ({
          openId,
          name: customer.name,
          guide: employeeOf(world, employeeId)?.employeeName,
          messages: messages.slice(-8).map(({ type, content }) => ({ type, text: plainText(content) })),
        })),
    )
  })
  app.post('/talks/:openId', async (context) => {
    const { text } = await context.req.json<{ text?: string }>()
    const talk = world.accounts
      .flatMap(({ employeeId }) => talksOf(world, employeeId))
      .find(({ openId }) => openId === context.req.param('openId'))
    if (talk && text?.trim())
      talk.messages.push({ type: 2, content: text.trim(), time: new Date().toISOString(), isRead: false })
    return context.json(!!talk)
  })
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get('/*', serveStatic({ root, rewriteRequestPath: (path) => path.replace(/^\/sandbox\/phone/, '') || '/' }))
  return app
}
