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

/** The picture of a product or of a package: drawn, so that the repository carries none. */
export function drawnPicture(world: World, path: string) {
  const productId = Number(/^goods\/(\d+)(\.svg)?$/.exec(path)?.[1])
  if (!productId) return undefined
  const sku = catalogue(world).skus.find((other) => other.productId === productId)
  const shape =
    shapes[sku?.categoryId ?? 0] ??
    'M10 26h44v8H10zM13 36h38v19H13zM30 26h4v29h-4zM32 25c-6-14-20-8-12-1M32 25c6-14 20-8 12-1'
  const colour = colours[sku?.colorName ?? ''] ?? '#c9747c'
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><path fill="#e6eaf1" d="M0 0h64v64H0z"/><path fill="${colour}" stroke="#0002" stroke-linejoin="round" d="${shape}"/></svg>`
}
