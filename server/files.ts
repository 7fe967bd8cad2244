import { serveStatic } from '@hono/node-server/serve-static'
import type { Hono } from 'hono'
import { etag } from 'hono/etag'

/** Serves the built app. */
export function serveFiles(app: Hono, dist: string) {
  // Browsers request these files on every visit, and download them again only when they have changed.
  app.get('/:file?', etag())
  app.use('*', serveStatic({ root: dist, precompressed: true, onFound: cacheForGood }))
}

/** Built files have a hash in their names and never change. Browsers must check all other files on each request. */
function cacheForGood(path: string, context: { header: (name: string, value: string) => void }) {
  context.header('Cache-Control', /[\\/]assets[\\/]/.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache')
}
