import { Hono } from 'hono'
import { compress } from 'hono/compress'
import type { Settings } from '@/api/settings'
import { serveFiles } from './files'
import { relay, type RelayOptions } from './relay'
import { secured } from './securityHeaders'

export interface RelayServerOptions {
  /** The built app. */
  dist?: string
  /** The real back end. */
  relay: RelayOptions
  settings?: Partial<Settings>
}

/** Serves the app with its settings, and passes its requests on to a real back end. */
export function createRelayServer({ dist, relay: options, settings }: RelayServerOptions) {
  const { hosts } = options
  const [gateway] = hosts
  const allSettings: Partial<Settings> = { chainGateway: gateway, cloudGateway: gateway, relayed: hosts, ...settings }
  const app = new Hono()
  app.use(secured)
  // Must precede `compress`, whose queue would hold a whole answer for a slow device. The relay compresses by itself.
  app.route('/relay', relay({ clientId: settings?.clientId, ...options }))
  app.use(compress())
  app.get('/settings.json', (context) => context.json(allSettings, 200, { 'Cache-Control': 'no-cache' }))
  if (dist) serveFiles(app, dist)
  return app
}
