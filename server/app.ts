import { readFileSync } from 'node:fs'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { etag } from 'hono/etag'
import type { Settings } from '@/api/settings'
import { relay, type RelayOptions } from './relay'
import { wordsFor } from './sandbox/inEnglish'
import { withShell } from './sandbox/printers/shellPage'
import { createSandbox, originOf, type SandboxOptions } from './sandbox'
import { secured } from './securityHeaders'

export interface ServerOptions {
  /** The built app. */
  dist?: string
  /** A real back end; without one the sandbox answers. */
  relay?: RelayOptions
  sandbox?: SandboxOptions
  settings?: Partial<Settings>
}

/** Most people try the first account. A shop's manager can begin at once; the head office has to choose a shop first. */
const managerFirst = <Account>([office, manager, ...others]: Account[]) => [manager, office, ...others]

/** Serves the app with its settings, and either the sandbox or a relay to a real back end. */
export function createServer(options: ServerOptions) {
  const app = new Hono()
  const sandbox = options.relay ? undefined : createSandbox(options.sandbox)
  app.use(secured)
  // Must precede `compress`, whose queue would hold a whole answer for a slow device. The relay compresses by itself.
  if (options.relay) app.route('/relay', relay({ clientId: options.settings?.clientId, ...options.relay }))
  app.use(compress())
  // The sandbox has its own clock, which tests may move. Like the relay's answers, its data is for one user only.
  if (sandbox)
    app.use(async (context, next) => {
      await next()
      if (/json/.test(context.res.headers.get('Content-Type') ?? '') && !context.res.headers.has('Cache-Control'))
        context.header('Cache-Control', 'no-store')
      context.header('Date', new Date().toUTCString())
    })

  app.get('/settings.json', (context) => {
    const origin = originOf(context)
    const own: Partial<Settings> = options.relay
      ? { chainGateway: options.relay.hosts[0], cloudGateway: options.relay.hosts[0], relayed: options.relay.hosts }
      : {
          chainGateway: origin,
          cloudGateway: origin,
          partnerHosts: [origin],
          partnerSource: 'demo',
          passwordKey: options.sandbox?.passwordKey ?? '',
          receiptPage: `${origin}/sandbox/receipt`,
          receiptService: `${origin}/receipts`,
          goodsCompliance: `${origin}/sandbox/compliance`,
          grossMarginIp: `${origin}/grossmargin/api/services/app/GrossMargin/Query`,
          demoAccounts: managerFirst(sandbox!.world.accounts).map(({ title, login, password }) => ({
            title: wordsFor(context)(title),
            username: login,
            password,
          })),
        }
    return context.json({ ...own, ...options.settings }, 200, { 'Cache-Control': 'no-cache' })
  })
  if (options.dist && sandbox)
    app.on('GET', ['/', '/index.html'], (context) =>
      context.html(withShell(readFileSync(`${options.dist}/index.html`, 'utf8')), 200, { 'Cache-Control': 'no-cache' }),
    )
  // Browsers request these files on every visit, and download them again only when they have changed.
  if (options.dist) app.get('/:file?', etag())
  if (options.dist) app.use('*', serveStatic({ root: options.dist, precompressed: true, onFound: cacheForGood }))
  if (sandbox) app.route('/', sandbox.app)
  return { app, sandbox }
}

/** Built files have a hash in their names and never change. Browsers must check all other files on each request. */
function cacheForGood(path: string, context: { header: (name: string, value: string) => void }) {
  context.header('Cache-Control', /[\\/]assets[\\/]/.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache')
}
