import { serve } from '@hono/node-server'
import { createServer } from './app'
import { relayOptions } from './gateways'
import { startPrintService } from './sandbox/printService'

const { PORT = '8080', CLIENT_ID, SETTINGS } = process.env

/** Whoever runs the server reads what is wrong with its settings, and not where in the code that was found. */
function backEnd() {
  try {
    return relayOptions(process.env)
  } catch (error) {
    console.error(error instanceof Error ? error.message : error)
    process.exit(1)
  }
}
const relay = backEnd()

const { app, sandbox } = createServer({
  dist: 'dist',
  relay,
  sandbox: { passwordKey: '5f'.repeat(32), pastSales: true },
  settings: { ...(CLIENT_ID && { clientId: CLIENT_ID }), ...(SETTINGS && JSON.parse(SETTINGS)) },
})

const server = serve({ fetch: app.fetch, port: Number(PORT) }, () => {
  console.log(`\n  门店助手  http://localhost:${PORT}/\n`)
  console.log(
    relay
      ? `  Back end: ${relay.hosts[0]}`
      : '  Back end: the sandbox. Sign in with one of the accounts shown on the first page.',
  )
})
if (sandbox) {
  server.on('upgrade', sandbox.upgrade)
  startPrintService()
}
