import { afterAll, beforeAll, test } from 'vitest'
import { beginSelling, closeBrowser, look, openDevice, plainGoods, signIn, startServer, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('on a low PC screen the last piece stays visible below payments that need attention', async () => {
  const page = await openDevice({ viewport: { width: 1280, height: 545 } })
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  const payment = {
    stage: 'stuck',
    paymentName: '支付宝',
    amount: 500,
    why: '余额不足',
    out_Trade_No: 'T1',
    since: Date.now(),
  }
  await page.evaluate(
    (late) => localStorage.setItem('latePayments:shop 11', late),
    JSON.stringify([1, 2, 3].map((id) => ({ ...payment, id }))),
  )
  await page.reload()
  await page.getByText('余额不足').nth(2).waitFor()
  await typeCode(page, plainGoods(shop.sandbox.world)[0].barcode)
  await page.getByText('共 1 件').waitFor()
  await look(page, 'low-screen')
  await page.locator('.cart-line').click({ trial: true })
  // The shop's goods are shown beside the cart, as on any tablet.
  await page.getByPlaceholder('商品名称、编码').click({ trial: true })
})
