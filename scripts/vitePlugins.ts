import { existsSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { getRequestListener } from '@hono/node-server'
import type { Plugin } from 'vite'
import { withShell } from '../server/sandbox/printers/shellPage.ts'
import { pagePolicy, securityHeaders } from '../server/securityHeaders.ts'

/** The sandbox answers within the development server, and is made anew when its files change. */
export const sandbox = (): Plugin => ({
  name: 'sandbox',
  apply: 'serve',
  transformIndexHtml: withShell,
  configureServer(vite) {
    let currentServer: Promise<ReturnType<(typeof import('../server/app'))['createServer']>> | undefined
    /** The previous one, whose users stay signed in. */
    let lastServer: Awaited<typeof currentServer>
    vite.watcher.on('change', (file) => {
      if (/[\\/]server[\\/]/.test(file)) currentServer = undefined
    })
    // A printer that shows its paper, as beside `npm start`.
    vite.httpServer?.once('listening', () => {
      const started = vite
        .ssrLoadModule('/server/sandbox/printService/index.ts')
        .then((module) => module.startPrintService())
      started.catch((error: unknown) => console.warn('print service:', error))
      vite.httpServer!.once(
        'close',
        () =>
          void started.then(
            (printer) => printer.close(),
            () => {},
          ),
      )
    })
    vite.middlewares.use(async (request, response, next) => {
      const [path] = (request.url ?? '/').split('?')
      for (const [name, value] of Object.entries(securityHeaders(path))) response.setHeader(name, value)
      if (
        !/^\/(settings\.json|\.well-known\/|connect\/|pictures\/|sandbox\/|memberSystem\/|mall\/|receipts\/|prod\/h5Extend\/|(?!src\/).*\/api\/)/.test(
          request.url ?? '',
        )
      )
        return next()
      currentServer ??= vite
        .ssrLoadModule('/server/app.ts')
        .then((module) => module.createServer({ sandbox: { pastSales: true, tokens: lastServer?.sandbox?.tokens } }))
      try {
        lastServer = await currentServer
      } catch (error) {
        // A file was saved half written. The next request tries again.
        currentServer = undefined
        return next(error)
      }
      await getRequestListener(lastServer.app.fetch)(request, response)
    })
    vite.httpServer?.on('upgrade', (request, socket, head) => {
      const isVites = /^vite-/.test(request.headers['sec-websocket-protocol'] ?? '')
      if (isVites) return
      currentServer?.then(
        (server) => server.sandbox?.upgrade(request, socket, head),
        () => socket.destroy(),
      )
    })
  },
})

/** The day before the build, in any time zone: a device whose clock is earlier is wrong. */
const built = () => new Date(Date.now() - 86_400_000).toISOString().slice(0, 10)

/** For the built app: what it may load when another server delivers it, and its age. */
export const contentPolicy = (): Plugin => ({
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: () => [
    { tag: 'meta', attrs: { name: 'built', content: built() }, injectTo: 'head' },
    { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: pagePolicy }, injectTo: 'head-prepend' },
  ],
})

/** Writes each text file compressed beside itself, so that the server has nothing to do but send it. */
export const precompress = (): Plugin => ({
  name: 'precompress',
  apply: 'build',
  enforce: 'post',
  writeBundle: {
    order: 'post',
    sequential: true,
    // Four at a time, as many as Node has threads for: each one that waits would hold some MB already, and all of them 4 GB.
    async handler({ dir = 'dist' }, bundle) {
      const paths = Object.keys(bundle)
        .filter((file) => /\.(m?js|css|wasm|svg)$/.test(file))
        .map((name) => join(dir, name))
        .filter((path) => existsSync(path))
        .values()
      const compress = async () => {
        for (const path of paths) {
          const content = await readFile(path)
          await writeFile(`${path}.gz`, await promisify(gzip)(content, { level: 9 }))
          const params = { [constants.BROTLI_PARAM_QUALITY]: 9 }
          await writeFile(`${path}.br`, await promisify(brotliCompress)(content, { params }))
        }
      }
      await Promise.all([compress(), compress(), compress(), compress()])
    },
  },
})
