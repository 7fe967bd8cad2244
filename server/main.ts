import type { Server } from 'node:http'
import { serve } from '@hono/node-server'
import { longestRequest } from '../src/platform/longestRequest'
import { createServer } from './app'
import { relayOptions } from './gateways'
import { startPrintService } from './sandbox/printService'

const { PORT = '8080', CLIENT_ID, SETTINGS, CHAIN } = process.env

/** Reports wrong settings by their message alone, without a stack trace. */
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
  sandbox: { passwordKey: '5f'.repeat(32), pastSales: true, chain: CHAIN },
  settings: { ...(CLIENT_ID && { clientId: CLIENT_ID }), ...(SETTINGS && JSON.parse(SETTINGS)) },
})

/** In ms. A large file may take an hour over a bad line: the relay ends what no longer moves. */
const timeouts = { headersTimeout: 15_000, requestTimeout: 3_600_000, connectionsCheckingInterval: 5000 }
const server = serve({ fetch: app.fetch, port: Number(PORT), serverOptions: timeouts }, () => {
  console.log(`\n  门店助手  http://localhost:${PORT}/\n`)
  console.log(
    relay
      ? `  Back end: ${relay.hosts[0]}`
      : '  Back end: the sandbox. Sign in with one of the accounts shown on the first page.',
  )
})
// Also ends connections that don't read their answer.
;(server as Server).setTimeout(longestRequest + 10_000)
if (sandbox) {
  server.on('upgrade', sandbox.upgrade)
  startPrintService()
}
