import { Hono } from 'hono'
import { drawnPicture } from './till/goodsPictures'
import type { World } from './world'
import { goods } from './world/goods'

interface Picture {
  type: string
  bytes: ArrayBuffer
}

/** What users have uploaded, by path. It is gone when the sandbox stops. */
export const uploadedPictures = (world: World) => world.keep('pictures', () => new Map<string, Picture>())

/** The picture host of the demo retailer. */
export function pictureHost(world: World) {
  const app = new Hono()
  app.get('/goods/:productId', (context) => {
    const sku = goods(world).skus.find(({ productId }) => productId === Number(context.req.param('productId')))
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 120"><rect width="120" height="120" fill="hsl(${(sku?.productId ?? 0) * 47 % 360} 35% 88%)"/><text x="60" y="78" font-size="52" text-anchor="middle" fill="#475467">${sku?.productName.at(-1) ?? '?'}</text></svg>`
    return context.body(drawing, 200, { 'Content-Type': 'image/svg+xml' })
  })
  app.get('/*', (context, next) => {
    const picture = uploadedPictures(world).get(context.req.path.replace('/pictures/', ''))
    const drawn = picture ? undefined : drawnPicture(world, context.req.path.replace('/pictures/', ''))
    if (drawn) return context.body(drawn, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
    if (!picture) return next()
    return context.body(picture.bytes, 200, { 'Content-Type': picture.type, 'X-Content-Type-Options': 'nosniff' })
  })
  return app
}
