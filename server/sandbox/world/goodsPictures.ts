import type { World } from './'
import { catalogue } from './catalogue'

/** One shape for each category, 64 units square. */
const shapes: Record<number, string> = {
  1: 'M22 12l-12 7 5 11 6-3v25h22V27l6 3 5-11-12-7c-3 5-17 5-20 0z',
  2: 'M21 10h22l4 44H36l-4-26-4 26H17z',
  3: 'M23 9l-11 7-3 32h7l2-18v24h28V30l2 18h7l-3-32-11-7-9 9z',
  4: 'M14 26h36l4 28H10zM22 26c0-16 20-16 20 0h-4c0-10-12-10-12 0z',
  5: 'M27 8h10v8h-10zM22 20h20c4 4 4 6 4 10v20c0 3-1 4-4 4H22c-3 0-4-1-4-4V30c0-4 0-6 4-10z',
  6: 'M20 40a7 7 0 100 14 7 7 0 000-14zM44 40a7 7 0 100 14 7 7 0 000-14zM22 42L42 10l4 3-18 33zM42 42L22 10l-4 3 18 33z',
  7: 'M14 18h30v6h3c12 0 12 20 0 20h-4c-1 6-4 8-8 8H23c-6 0-9-3-9-10zM44 28v12h3c6 0 6-12 0-12z',
  8: 'M10 34L46 16l8 18zM10 36h44v6H10zM10 44h44v8H10z',
  9: 'M24 9l-12 8-3 24h8l1-8v24h28V33l1 8h8l-3-24-12-8-8 10z',
}
/** Articles that look unlike others of their category: scarf, cap, belt, socks, earrings; trousers, slippers and a blanket for the home. */
const ownShapes: Record<number, string> = {
  1018: 'M20 10h24v12H20zM24 22h9v32h-9zM35 22h9v24h-9z',
  1019: 'M14 38c0-28 34-28 34 0zM14 38h42c4 0 2 7-4 7H14z',
  1021: 'M6 28h52v9H6zM12 24h13v17H12zM16 28h5v9h-5z',
  1022: 'M20 10h13v24l14 8c6 4 2 12-5 12h-8L20 44z',
  1023: 'M22 22a4 4 0 100 8 4 4 0 000-8zM22 32a7 7 0 100 14 7 7 0 000-14zM42 22a4 4 0 100 8 4 4 0 000-8zM42 32a7 7 0 100 14 7 7 0 000-14z',
  1038: shapes[2],
  1042: 'M6 42c8-14 24-14 30-6l18 4c6 4 4 11-2 11H12c-6 0-8-5-6-9z',
  1043: shapes[2],
  1044: 'M12 16h40v12H12zM12 30h40v10H12zM12 42h40v10H12z',
}
const colours: Record<string, string> = {
  白: '#f4f1ea',
  黑: '#2d3138',
  雾蓝: '#8ea6bd',
  深蓝: '#2f4a73',
  浅蓝: '#9db8d6',
  米白: '#ece4d4',
  燕麦: '#cdb999',
  藏青: '#26334f',
  灰: '#8b9099',
  浅绿: '#b3cdb4',
  酒红: '#7a2b3a',
  蓝白: '#7f9cc4',
  红格: '#b14a44',
  绿格: '#4e7a5b',
  驼色: '#b88a58',
  橙: '#d97b35',
  卡其: '#b5a27b',
  墨绿: '#2f5a49',
  棕: '#7a5337',
  灰格: '#9a9ca3',
  本白: '#efe8da',
  银: '#b9bec8',
}

export const pictureOf = (productId: number) => `goods/${productId}.svg`

/** The picture of a product or of a package. It is drawn, so that the repository contains no pictures. */
export function drawnPicture(world: World, path: string) {
  const productId = Number(/^goods\/(\d+)(\.svg)?$/.exec(path)?.[1])
  if (!productId) return undefined
  const sku = catalogue(world).skus.find((other) => other.productId === productId)
  const shape =
    ownShapes[productId] ??
    shapes[sku?.categoryId ?? 0] ??
    'M10 26h44v8H10zM13 36h38v19H13zM30 26h4v29h-4zM32 25c-6-14-20-8-12-1M32 25c6-14 20-8 12-1'
  const colour = colours[sku?.colorName ?? ''] ?? '#c9747c'
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><path fill="#e6eaf1" d="M0 0h64v64H0z"/><path fill="${colour}" stroke="#0002" stroke-linejoin="round" d="${shape}"/></svg>`
}
