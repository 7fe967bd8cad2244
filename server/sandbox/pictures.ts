import { Hono } from 'hono'
import { drawnExample } from './chain/renovationExamples'
import { drawnBanner } from './dashboards/homes'
import { drawnCard } from './memberSystem/giftCards'
import { mainPictureOf } from './masterData/savedGoods'
import { drawnPicture } from './world/goodsPictures'
import { screenMedia } from './till/screenMedia'
import type { World } from './world'

interface Picture {
  type: string
  bytes: ArrayBuffer
}

/** The files that users have uploaded, by path. They are lost when the sandbox stops. */
export const uploadedPictures = (world: World) => world.keep('pictures', () => new Map<string, Picture>())

export const uploadedFiles = (world: World) => world.keep('files', () => new Map<string, ArrayBuffer>())
/** The types that a browser may show; other files are only stored. */
const typesByExtension: Record<string, string | undefined> = {
  pdf: 'application/pdf',
  txt: 'text/plain; charset=utf-8',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  mp4: 'video/mp4',
}

/** The picture host of the demo retailer. */
export function pictureHost(world: World) {
  const app = new Hono()
  app.get('/screen/:name', (context, next) => {
    const media = screenMedia(context.req.param('name'))
    return media
      ? context.body(media.body, 200, { 'Content-Type': media.type, 'Cache-Control': 'max-age=86400' })
      : next()
  })
  app.get('/goods/care.txt', (context) =>
    context.text('30 度以下手洗，平铺晾干。\n不可漂白，不可烘干。\n低温熨烫，垫布。'),
  )
  app.get('/*', (context, next) => {
    const path = decodeURIComponent(context.req.path.replace('/pictures/', ''))
    const file = uploadedFiles(world).get(path)
    if (file)
      return context.body(file, 200, {
        'Content-Type': typesByExtension[path.split('.').pop()!] ?? 'application/octet-stream',
        'X-Content-Type-Options': 'nosniff',
      })
    const picture =
      uploadedPictures(world).get(path) ??
      uploadedPictures(world).get(mainPictureOf(world, Number(/^goods\/(\d+)\.svg$/.exec(path)?.[1])) ?? '')
    const drawn = picture
      ? undefined
      : (drawnBanner(path) ?? drawnCard(path) ?? drawnExample(path) ?? drawnPicture(world, path))
    if (drawn) return context.body(drawn, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
    if (!picture) return next()
    return context.body(picture.bytes, 200, { 'Content-Type': picture.type, 'X-Content-Type-Options': 'nosniff' })
  })
  return app
}
