import { readFileSync } from 'node:fs'

type Poster = [from: string, to: string, title: string, words: string]
const posters: Record<string, Poster> = {
  welcome: ['#2563eb', '#7aa5ff', '欢迎光临', '示范零售'],
  winter: ['#0f5d4a', '#57b894', '冬季新品', '轻薄羽绒 全新到店'],
  members: ['#7a2b3a', '#d98a97', '会员日', '每月 18 日 积分双倍'],
  gifts: ['#6b4a1c', '#d8b26a', '新年礼盒', '自选搭配 免费包装'],
}

const draw = ([from, to, title, words]: Poster) => `
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 400" preserveAspectRatio="xMidYMid slice">
  <defs>
    <linearGradient id="a" x2="1" y2="1">
      <stop stop-color="${from}"/>
      <stop offset="1" stop-color="${to}"/>
    </linearGradient>
  </defs>
  <path fill="url(#a)" d="M0 0h640v400H0z"/>
  <circle cx="520" cy="90" r="150" fill="#fff" opacity=".12"/>
  <g fill="#fff" font-family="sans-serif">
    <text x="56" y="210" font-size="72" font-weight="700">${title}</text>
    <text x="60" y="262" font-size="28" opacity=".9">${words}</text>
  </g>
</svg>`

/** Drawn posters and a short film for the customer's screen. */
export function screenMedia(name: string): { type: string; body: string | Uint8Array<ArrayBuffer> } | undefined {
  if (name === 'film.webm')
    return { type: 'video/webm', body: new Uint8Array(readFileSync(new URL('./film.webm', import.meta.url))) }
  const poster = posters[name.replace('.svg', '')]
  return poster && { type: 'image/svg+xml', body: draw(poster) }
}

const picture = (name: string, seq: number, ouId: number) => ({
  spaceTypeId: 1,
  isShow: true,
  pathUrl: `screen/${name}.svg`,
  slideshowSecond: 6,
  seq,
  ouId,
})

/** Between sales all shops show the same media; beside a cart each shop has its own. */
export const chainMedia = [picture('welcome', 1, 0), picture('members', 2, 0)]
export const shopMedia = [
  { spaceTypeId: 2, isShow: true, pathUrl: 'screen/film.webm', seq: 1, ouId: 3 },
  picture('gifts', 3, 3),
  picture('winter', 2, 3),
]
