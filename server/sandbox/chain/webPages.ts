import { fileURLToPath } from 'node:url'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { World } from '../world'

/** The chain's functions, each with the person responsible. */
const functionTags = Array.from({ length: 7 }, (_, index) => ({
  funcNo: `FN${20240208 + index}`,
  upgradeTime: '2026-02-08 10:00:00',
  principal: '周岚',
}))

/** A partner's token only lasts so many seconds, to show how the app gets the next one. */
const life = 200
const issued = (world: World) => world.keep('partnerTokens', () => new Map<string, number>())

export function partnerToken(world: World) {
  const tokens = issued(world)
  const token = `WDZ${tokens.size + 1}`
  tokens.set(token, Date.now() + life * 1000)
  return { token, tokenExpirationTimestamp: tokens.get(token), refreshExpirationTimestamp: Date.now() + 3_600_000 }
}

/** Stands in for the chain's web pages, which show the parameters that they get, and for a partner's shop inspections. */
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
