import { readFileSync } from 'node:fs'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import type { Settings } from '@/api/settings'
import { serveFiles } from './files'
import { createRelayServer, type RelayServerOptions } from './relayServer'
import { wordsFor } from './sandbox/inEnglish'
import { withShell } from './sandbox/printers/shellPage'
import { createSandbox, originOf, type SandboxOptions } from './sandbox'
import { secured } from './securityHeaders'

export interface ServerOptions extends Partial<RelayServerOptions> {
  /** Answers without a `relay`. */
  sandbox?: SandboxOptions
}

/** Most people try the first account. A shop's manager can begin at once; the head office has to choose a shop first. */
const managerFirst = <Account>([office, manager, ...others]: Account[]) => [manager, office, ...others]

/** Serves the app with its settings, and either the sandbox or a relay to a real back end. */
export function createServer({ dist, relay, sandbox: options, settings }: ServerOptions) {
  if (relay) return { app: createRelayServer({ dist, relay, settings }), sandbox: undefined }
  const app = new Hono()
  const sandbox = createSandbox(options)
  app.use(secured)
  app.use(compress())
  // The sandbox has its own clock, which tests may move. Like the relay's answers, its data is for one user only.
  app.use(async (context, next) => {
    await next()
    if (/json/.test(context.res.headers.get('Content-Type') ?? '') && !context.res.headers.has('Cache-Control'))
      context.header('Cache-Control', 'no-store')
    context.header('Date', new Date().toUTCString())
  })

  app.get('/settings.json', (context) => {
    const origin = originOf(context)
    const own: Partial<Settings> = {
      chainGateway: origin,
      cloudGateway: origin,
      partnerHosts: [origin],
      partnerSource: 'demo',
      passwordKey: options?.passwordKey ?? '',
      receiptPage: `${origin}/sandbox/receipt`,
      receiptService: `${origin}/receipts`,
      goodsCompliance: `${origin}/sandbox/compliance`,
      grossMarginIp: `${origin}/grossmargin/api/services/app/GrossMargin/Query`,
      demoAccounts: managerFirst(sandbox.world.accounts).map(({ title, login, password }) => ({
        title: wordsFor(context)(title),
        username: login,
        password,
      })),
    }
    return context.json({ ...own, ...settings }, 200, { 'Cache-Control': 'no-cache' })
  })
  if (dist) {
    app.on('GET', ['/', '/index.html'], (context) =>
      context.html(withShell(readFileSync(`${dist}/index.html`, 'utf8')), 200, { 'Cache-Control': 'no-cache' }),
    )
    serveFiles(app, dist)
  }
  app.route('/', sandbox.app)
  return { app, sandbox }
}
