import { afterAll, beforeAll, expect, test } from 'vitest'
import { uploadedFiles } from '../../server/sandbox/pictures'
import { pdfOf } from '../support/pdf'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test.each([
  ['phone', phone],
  ['tablet', tablet],
])('a %s shows a PDF page by page, but no other file that is named like one', async (name, device) => {
  const files = uploadedFiles(shop.sandbox.world)
  // The characters of the last page have much more ink, but only once their fonts are loaded.
  const texts = [...Array<string>(11).fill('一一一一一一'), '龘龘龘龘龘龘']
  files.set('files/1/care.pdf', pdfOf(...texts))
  const trap = '<script>top.location = "/sandbox/guest/"</script><a href="/sandbox/guest/" target="_top">下一页</a>'
  files.set('files/2/trap.pdf', new TextEncoder().encode(trap).buffer as ArrayBuffer)

  const page = await openDevice(device)
  await signIn(page, shop.address, 'manager')
  const open = (file: string) =>
    page.goto(
      `${shop.address}/#/pages/mobilePOS/documentView/documentView?type=3&previewUrl=${encodeURIComponent(`${shop.address}/pictures/files/${file}`)}`,
    )
  await open('1/care.pdf')
  const sheet = (number: number) => page.getByRole('img', { name: `第${number}页`, exact: false }).first()
  /** The part of a page that isn't white. */
  const ink = (number: number) =>
    sheet(number)
      .locator('canvas')
      .evaluate((canvas: HTMLCanvasElement) => {
        const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
        return data.filter((value, index) => index % 4 === 0 && value < 128).length / (data.length / 4)
      })
  const little = await ink(1)
  await look(page, `pdf-${name}`)
  expect(await page.locator('canvas').count()).toBeLessThan(6)
  await sheet(12).scrollIntoViewIfNeeded()
  expect(await ink(12)).toBeGreaterThan(4 * little)
  expect(little).toBeGreaterThan(0)
  expect(await sheet(1).locator('canvas').count()).toBe(0)

  // Two fingers move apart.
  const before = (await sheet(12).boundingBox())!
  const fingers = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart?: number) =>
    fingers.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: apart
        ? [
            { x: 180 - apart, y: 400, id: 0 },
            { x: 180 + apart, y: 400, id: 1 },
          ]
        : [],
    })
  await touch('touchStart', 40)
  for (const apart of [50, 60, 70, 80]) await touch('touchMove', apart)
  await touch('touchEnd')
  expect((await sheet(12).boundingBox())!.width / before.width).toBeGreaterThan(1.5)
  await look(page, `pdf-enlarged-${name}`)

  await open('2/trap.pdf')
  await page.getByText('这不是 PDF 文件').waitFor()
  expect([
    await page.locator('iframe').count(),
    await page.getByText('用其他应用打开').filter({ visible: true }).count(),
  ]).toEqual([0, 0])
  await open('3/gone.pdf')
  await page.getByText('文件无法加载').waitFor()
  expect(await page.getByRole('link', { name: '用其他应用打开' }).last().getAttribute('href')).toContain('3/gone.pdf')
  await look(page, `pdf-gone-${name}`)
  await page.close()
})

test('a small PDF with 100,000 pages opens at once, and shows more pages as the user scrolls', async () => {
  uploadedFiles(shop.sandbox.world).set('files/4/long.pdf', pdfOf(...Array<string>(100_000).fill('一')))
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  const address = encodeURIComponent(`${shop.address}/pictures/files/4/long.pdf`)
  await page.goto(`${shop.address}/#/pages/mobilePOS/documentView/documentView?type=3&previewUrl=${address}`)
  await page.locator('canvas').first().waitFor()
  // Counts the pages instead of measuring the time: on a busy machine any page takes long.
  expect(await page.locator('.pdf-pages > *').count()).toBeLessThan(1000)
  for (const number of [200, 400])
    await page.getByRole('img', { name: `第${number}页，共100000页` }).scrollIntoViewIfNeeded()
  await page.close()
})

test("a PDF on the installation's hosts loads through the app's server, and others show a message", async () => {
  const backEnd = await startServer({ sandbox: {} })
  const relayed = await startServer({ relay: { hosts: [backEnd.address] } })
  const page = await openDevice(phone)
  await signIn(page, relayed.address, 'manager')
  uploadedFiles(backEnd.sandbox.world).set('files/1/a.pdf', pdfOf('一'))
  const open = (host: string) =>
    page.goto(
      `${relayed.address}/#/pages/mobilePOS/documentView/documentView?type=3&previewUrl=${host}/pictures/files/1/a.pdf`,
    )
  await open(backEnd.address)
  await page.locator('canvas').waitFor()
  await open(shop.address.replace('http:', 'https:'))
  await page.getByText('文件无法加载').waitFor()
  relayed.stop()
  backEnd.stop()
})
