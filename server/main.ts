import { serve } from '@hono/node-server'
import { createServer } from './app'
import { startPrintService } from './sandbox/printService'

const { PORT = '8080', GATEWAY, GATEWAY_HOSTS = '', CLIENT_SECRET, CLIENT_ID, SETTINGS } = process.env
const origins = [GATEWAY, ...GATEWAY_HOSTS.split(',')].filter((host) => !!host).map((host) => new URL(host!.trim()).origin)

const { app, sandbox } = createServer({
  dist: 'dist',
  relay: GATEWAY ? { hosts: origins, clientSecret: CLIENT_SECRET } : undefined,
  sandbox: { passwordKey: '5f'.repeat(32), pastSales: true },
  settings: { ...(CLIENT_ID && { clientId: CLIENT_ID }), ...(SETTINGS && JSON.parse(SETTINGS)) },
})

const server = serve({ fetch: app.fetch, port: Number(PORT) }, () => {
  console.log(`\n  门店助手  http://localhost:${PORT}/\n`)
  console.log(GATEWAY ? `  Back end: ${GATEWAY}` : '  Back end: the sandbox. Sign in with one of the accounts shown on the first page.')
})
if (sandbox) {
  server.on('upgrade', sandbox.upgrade)
  startPrintService()
}
