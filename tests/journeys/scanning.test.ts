import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, installs, look, openDevice, phone, signIn, startServer, tap, terminal, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** Opens the scan page as a bill does: stores its settings first. */
async function openScanPage(page: Page, fastConfig: object) {
  await page.evaluate((config) => sessionStorage.setItem('fastConfig', config), JSON.stringify(fastConfig))
  await page.goto(`${shop.address}/#/pages/inv/offlineScan/offlineScan`)
  await page.getByRole('button', { name: /^确定/ }).waitFor()
}

async function scan(page: Page, ...codes: string[]) {
  for (const code of codes) await typeCode(page, code)
}

const barcodes = async (page: Page) => {
  const codes: { kind: string; code: string }[] = await (
    await page.request.get(`${shop.address}/sandbox/barcodes`)
  ).json()
  return codes
    .filter(({ kind }) => kind === '条码')
    .map(({ code }) => code)
    .slice(0, 20)
}

test('two hundred scans without a pause: none is lost or counted twice, even with a reload', async () => {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'office')
  await openScanPage(page, { outOuId: 3, emitKey: '' })
  const codes = await barcodes(page)
  for (let round = 0; round < 10; round++) await scan(page, ...codes)
  await page.getByText('确定（200 件）').waitFor()
  await scan(page, '6900000000000')
  await page.getByText('条码或唯一码: 6900000000000不存在').waitFor()
  await look(page, 'scanning-refused')

  await scan(page, codes[3])
  await page.getByText('确定（201 件）').waitFor()
  await look(page, 'scanning')
  await page.reload()
  await page.getByText('确定（201 件）').waitFor()

  await scan(page, codes[0])
  await page.getByText('确定（202 件）').click()
  await tap(page, '继续')
  await page.locator('[data-route="pages/home/home"]').waitFor()
  const rows: { barcode: string; qty: number }[] = await page.evaluate(() =>
    JSON.parse(sessionStorage.getItem('fastResult')!),
  )
  expect(rows.slice(0, 3).map(({ barcode, qty }) => [barcode, qty])).toEqual([
    [codes[0], 11],
    [codes[3], 11],
    [codes[19], 10],
  ])
})

test('an offline count finds goods on the device, and has every piece when the app is reopened', async () => {
  const page = await openDevice({ ...terminal, ...installs })
  await page.goto(shop.address)
  await page.getByText('七天内自动登录').first().click()
  await page.getByText('office@demo.com').click()
  await page.locator('[data-route="pages/home/home"]').waitFor()
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.goto(`${shop.address}/#/pages/inv/dataSync/dataSync`)
  await page.getByText('商品资料').click()
  await page.getByRole('button', { name: '下载' }).click()
  await page.getByText('数据同步完成').waitFor()
  const codes = await barcodes(page)
  const order = { outOuId: 3, isLocalDatabase: true, billCode: 'PD1', qtyKey: 'firstQty' }
  await openScanPage(page, order)

  await page.context().setOffline(true)
  await scan(page, ...codes, ...codes)
  await page.getByText('确定（40 件）').waitFor()
  await page.reload()
  await page.getByText('确定（40 件）').waitFor()
  await scan(page, codes[0])
  await page.getByText('确定（41 件）').click()
  await page.locator('[data-route="pages/inv/offlineScan/offlineScan"]').waitFor({ state: 'detached' })

  const later = await page.context().newPage()
  await page.close()
  await later.goto(shop.address)
  await later.locator('[data-route="pages/home/home"]').waitFor()
  await openScanPage(later, order)
  await later.getByText('确定（41 件）').waitFor()
  await look(later, 'scanning-offline')
})
