import { Hono } from 'hono'
import { drawnPicture } from './till/goodsPictures'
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
    const drawn = picture ? undefined : drawnPicture(world, context.req.path.replace('/pictures/', ''))
    if (drawn) return context.body(drawn, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
    if (!picture) return next()
    return context.body(picture.bytes, 200, { 'Content-Type': picture.type, 'X-Content-Type-Options': 'nosniff' })
  })
  return app
}
