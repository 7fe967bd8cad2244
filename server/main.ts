import type { Server } from 'node:http'
import { serve } from '@hono/node-server'
import { longestRequest } from '../src/platform/longestRequest'
import { relayOptions } from './gateways'
import { createRelayServer } from './relayServer'

// A log on a full disk doesn't end the server.
for (const log of [process.stdout, process.stderr]) log.on('error', () => {})

const { CLIENT_ID, SETTINGS, CHAIN } = process.env
const PORT = process.env.PORT || '8080'

/** Reports a wrong variable in one sentence, without a stack trace. */
function checked<T>(name: string, value: () => T) {
  try {
    return value()
  } catch (error) {
    console.error(name + (error instanceof Error ? error.message : error))
    process.exit(1)
  }
}
const relay = checked('', () => relayOptions(process.env))
const settings = checked('SETTINGS: ', () => JSON.parse(SETTINGS || '{}') as object)
const options = { dist: 'dist', settings: { ...(CLIENT_ID && { clientId: CLIENT_ID }), ...settings } }

/** Loads the sandbox only where it answers, because a real chain's server must not depend on it. */
async function createDemo() {
  const { createServer } = await import('./app')
  return createServer({ ...options, sandbox: { passwordKey: '5f'.repeat(32), pastSales: true, chain: CHAIN } })
}
const { app, sandbox } = relay
  ? { app: createRelayServer({ ...options, relay }), sandbox: undefined }
  : await createDemo()

/** In ms. A large file may take an hour on a slow connection; the relay ends transfers that have stalled. */
const serverOptions = { headersTimeout: 15_000, requestTimeout: 3_600_000, connectionsCheckingInterval: 5000 }
const server = checked('PORT: ', () => serve({ fetch: app.fetch, port: Number(PORT), serverOptions }) as Server)
server.on('listening', () => {
  console.log(`\n  门店助手  http://localhost:${PORT}/\n`)
  console.log(
    relay
      ? `  Back end: ${relay.hosts[0]}`
      : '  Back end: the sandbox. Sign in with one of the accounts shown on the first page.',
  )
})
// Also ends connections that don't read their answer.
server.setTimeout(longestRequest + 10_000)
server.on('error', ({ code, message }: NodeJS.ErrnoException) => {
  console.error(code === 'EADDRINUSE' ? `Port ${PORT} is taken; choose another with PORT` : message)
  process.exit(1)
})
// A request on its way to a gateway may be somebody's sale, so it gets ten seconds to finish.
const end = () => {
  server.close(() => process.exit())
  setInterval(() => server.closeIdleConnections(), 100)
  setTimeout(() => process.exit(), 10_000)
}
// Each signal may arrive twice: from the terminal or the service manager, and from npm start, which passes it on.
if (relay) for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end)
if (sandbox) {
  server.on('upgrade', sandbox.upgrade)
  const { startPrintService } = await import('./sandbox/printService')
  checked('PRINT_PORT: ', startPrintService)
}
