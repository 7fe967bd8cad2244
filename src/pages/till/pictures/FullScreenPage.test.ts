import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const open = (type: number, address: string) =>
  openPage(`pages/mobilePOS/fullScreenImg/fullScreenImg?type=${type}&previewUrl=${encodeURIComponent(address)}`)

test('a picture opens whole, zooms by the wheel and is whole again after two taps', async () => {
  page = await open(1, 'https://oss.test/a.png?x=1&y=2')
  expect(page.text()).toContain('查看图片')
  const picture = document.querySelector<HTMLImageElement>('.page img')!
  const area = picture.parentElement!
  const scale = () => /scale\((.+?)\)/.exec(picture.style.transform)?.[1]
  expect([picture.src, scale()]).toEqual(['https://oss.test/a.png?x=1&y=2', '1'])
  area.dispatchEvent(new WheelEvent('wheel', { deltaY: -9999 }))
  await page.settle()
  expect(scale()).toBe('4')
  area.setPointerCapture = () => {}
  for (const name of ['pointerdown', 'pointerup', 'pointerdown', 'pointerup'])
    area.dispatchEvent(new PointerEvent(name, { pointerId: 1 }))
  await page.settle()
  expect(scale()).toBe('1')
})

test('a video plays at once, without sound', async () => {
  page = await open(2, 'https://oss.test/a.mp4')
  expect(page.text()).toContain('查看视频')
  expect(document.querySelector('video')).toMatchObject({
    src: 'https://oss.test/a.mp4',
    muted: true,
    autoplay: true,
    controls: true,
  })
})

test("a picture with an unsafe address isn't loaded, and the page says that it can't be opened", async () => {
  page = await open(1, 'javascript:alert(1)')
  expect(page.text()).toContain('图片无法打开')
  expect(document.querySelector('.page img')).toBeNull()
})
