import { Hono } from 'hono'
import type { World } from './world'

interface Picture {
  type: string
  bytes: ArrayBuffer
}

/** What users have uploaded, by path. It is gone when the sandbox stops. */
export const uploadedPictures = (world: World) => world.keep('pictures', () => new Map<string, Picture>())

/** The picture host of the demo retailer. */
export function pictureHost(world: World) {
  const app = new Hono()
  app.get('/*', (context, next) => {
    const picture = uploadedPictures(world).get(context.req.path.replace('/pictures/', ''))
    if (!picture) return next()
    return context.body(picture.bytes, 200, { 'Content-Type': picture.type, 'X-Content-Type-Options': 'nosniff' })
  })
  return app
}
