import { fileURLToPath } from 'node:url'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { World } from '../world'

/** Which function of the chain's is whose. */
const functionTags = Array.from({ length: 7 }, (_, index) => ({
  funcNo: `FN${20240208 + index}`,
  upgradeTime: '2026-02-08 10:00:00',
  principal: '周岚',
}))

/** A partner's token serves for so many seconds: not long, so that one sees how the app gets the next. */
const life = 200
const issued = (world: World) => world.keep('partnerTokens', () => new Map<string, number>())

export function partnerToken(world: World) {
  const tokens = issued(world)
  const token = `WDZ${tokens.size + 1}`
  tokens.set(token, Date.now() + life * 1000)
  return { token, tokenExpirationTimestamp: tokens.get(token), refreshExpirationTimestamp: Date.now() + 3_600_000 }
}

/** What stands for the chain's own web pages, which only say what they were given, and for the shop inspections of a partner. */
export function chainSites(world: World) {
  const app = new Hono()
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get('/sandbox/partner/until', (context) =>
    context.json({ until: issued(world).get(context.req.query('token') ?? '') ?? 0 }),
  )
  app.get(
    '/sandbox/partner/*',
    serveStatic({
      root,
      rewriteRequestPath: (path) => path.replace('/sandbox/partner/', '/') || '/',
      index: 'partner.html',
    }),
  )
  app.get(
    '/prod/h5Extend/*',
    serveStatic({ root, rewriteRequestPath: (path) => path.replace('/prod/h5Extend/', '/'), index: 'chain.html' }),
  )
  app.get('/prod/nest/api/func-tag', (context) => context.json(functionTags))
  return app
}
