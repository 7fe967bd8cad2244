import vue from '@vitejs/plugin-vue'
import { getRequestListener } from '@hono/node-server'
import { fileURLToPath } from 'node:url'
import { defineConfig, type Plugin } from 'vite'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The sandbox answers within the development server, and is reloaded with its files. */
const sandbox = (): Plugin => ({
  name: 'sandbox',
  apply: 'serve',
  configureServer(vite) {
    let server: Promise<ReturnType<typeof getRequestListener>> | undefined
    vite.watcher.on('change', (file) => file.includes('/server/') && (server = undefined))
    vite.middlewares.use(async (request, response, next) => {
      if (!/^\/(settings\.json|connect\/|pictures\/)|\/api\//.test(request.url ?? '')) return next()
      server ??= vite
        .ssrLoadModule('/server/app.ts')
        .then((module) => getRequestListener(module.createServer({}).app.fetch))
      ;(await server)(request, response)
    })
  },
})

export default defineConfig({
  plugins: [vue(), sandbox()],
  resolve: { alias: { '@': here('./src'), '#test': here('./tests/support') } },
  build: { target: 'chrome87', cssTarget: 'chrome87' },
})
