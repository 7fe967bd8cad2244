import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, openDevice, phone, signIn, startServer } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a page that can’t be rendered offers a way back, and a broken row doesn’t hide the others', async () => {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'office')
  const noText = { toString: null, valueOf: null }
  await page.route('**/InvMoveInoutManagement/QueryMoveInoutData', async (route) => {
    const answer = await (await route.fetch()).json()
    Object.assign(answer.result.pagedResultDtoList.items[1], { createdTime: noText, outQty: noText })
    await route.fulfill({ json: answer })
  })
  await page.route('**/InvMoveInoutManagement/GetResult*', async (route) => {
    const answer = await (await route.fetch()).json()
    Object.assign(answer.result, { outBillStatus: noText })
    await route.fulfill({ json: answer })
  })

  await page.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
  const rows = page.locator('[data-route$="transferOutOfStockList"] .app-list-row')
  await rows.nth(2).getByText('DB').waitFor()
  const texts = await rows.allInnerTexts()
  expect(texts.map((text) => !!text.trim()).slice(0, 3)).toEqual([true, false, true])

  await rows.first().click()
  await page.getByText('页面出错了').waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByText('页面出错了').waitFor({ state: 'detached' })
  expect(await rows.first().isVisible()).toBe(true)
})
