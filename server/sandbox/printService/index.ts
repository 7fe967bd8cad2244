import { createAdaptorServer } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { IncomingMessage, Server } from 'node:http'
import { fileURLToPath } from 'node:url'
import { WebSocketServer, type WebSocket } from 'ws'
import { wire } from '../../../src/print/service/wire'
import { makePrinters, servePlugins, type Condition } from '../printers'
import { listen } from '../sockets'
import { mayAsk, policyFor } from './access'
import { readMessage, type Message } from './message'
import { printPort } from './port'
import { sheetOf, type Sheet } from './sheet'

const printers = { default: 0, list: [{ name: '沙盒打印机', pagelist: [{ name: 'A4' }, { name: '241 × 140 mm' }] }] }

/** What the service does with a message: the answer, after the name of the task. */
function answer(message: Message, sheets: Sheet[]): string {
  const { act, task, items } = message
  if (act === wire.acts.printers) return `${task}=${JSON.stringify(printers)}`
  if (act !== wire.acts.print && act !== 'cpreview') return `${task}=`
  if (!items.length) return 'ErrorMS=打印内容为空，请检查打印模板'
  sheets.unshift(sheetOf(message))
  sheets.splice(50)
  return `${task}=1`
}

/**
 * Stands in for the print service on a shop's PC, and for the shop's other printers: it takes the app's jobs and shows
 * the paper at its true size.
 * If the port is taken, that is reported, and the app starts without it.
 */
export function startPrintService(port = printPort()): Server {
  const sheets: Sheet[] = []
  const app = new Hono()
  app.use(async (context, next) => {
    const { host, origin } = context.req.header()
    if (!mayAsk({ host, origin })) return context.text('只有本机上的页面可以打印', 403)
    await next()
    context.header('Content-Security-Policy', policyFor(host))
    context.header('X-Content-Type-Options', 'nosniff')
  })
  app.get('/jobs', (context) => {
    const task = context.req.query('tid')
    return context.json(task ? sheets.filter((sheet) => sheet.task === task) : sheets)
  })
  const printers = makePrinters()
  app.get('/printers', (context) => context.json([...printers.values()]))
  /** Lets a tester switch a printer off, or put other paper in. */
  app.post('/printers/:id', async (context) => {
    const printer = printers.get(context.req.param('id'))
    if (!printer) return context.notFound()
    const { condition = printer.condition, paper = printer.paper } = await context.req.json<{
      condition?: Condition
      paper?: number
    }>()
    Object.assign(printer, { condition, paper })
    return context.body(null, 204)
  })
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get(wire.previewPath, serveStatic({ root, rewriteRequestPath: () => '/index.html' }))
  const purifier = fileURLToPath(new URL('../../../node_modules/dompurify/dist/purify.es.mjs', import.meta.url))
  app.get('/purify.js', serveStatic({ path: purifier }))
  app.use(serveStatic({ root }))

  const server = createAdaptorServer({ fetch: app.fetch }) as Server
  const sockets = new WebSocketServer({
    server,
    verifyClient: ({ req }: { req: IncomingMessage }) => mayAsk(req.headers),
  })
  sockets.on('connection', (socket: WebSocket, request) => {
    if (request.url === '/devices') servePlugins(socket, printers)
    else listen(socket, (text) => socket.send(answer(readMessage(text), sheets)))
  })
  const reportError = (error: NodeJS.ErrnoException) =>
    console.warn(
      error.code === 'EADDRINUSE' ? `  Printing: port ${port} is taken; choose another with PRINT_PORT` : error,
    )
  sockets.on('error', reportError)
  server.listen(port, () =>
    console.log(
      `  Printed paper: http://localhost:${port}/ and, of the till's own printers, http://localhost:${port}/printers.html`,
    ),
  )
  return server
}
