import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { customersOf } from '../../server/sandbox/guider/customers'
import { outbox } from '../../server/sandbox/guider/outbox'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function inSight(row: Locator) {
  const [at] = await row.evaluateAll((rows) =>
    rows.map((it) => {
      const [{ top, bottom }, list] = [it, it.closest('.app-list')!].map((part) => part.getBoundingClientRect())
      return top >= list.top && bottom <= list.bottom
    }),
  )
  return at
}

test('a mass message goes to all customers of a group but two, and a reload before sends nothing', async () => {
  const { world } = shop.sandbox
  const buyers = customersOf(world, 1002).filter(({ boughtCoat }) => boughtCoat)
  const left = [buyers[11], buyers[19]]
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('导购', { exact: true }).first().click()
  await page.getByText('近7天会员生日').waitFor()
  const openFunction = async (name: string) => {
    await page.locator('.bottom-tabs').getByText('我的', { exact: true }).last().click()
    await page.locator('.function-tiles').getByText(name).click()
  }
  await openFunction('我的分组')
  await page.getByText('去年冬装老客').click()

  await tap(page, '全选')
  for (const { name } of left) {
    const row = page.getByRole('checkbox', { name }).first()
    // Scrolls until the row is visible. Rows further down are loaded while scrolling, and are ticked. Rows just outside the
    // screen may be removed again.
    while (!(await inSight(row))) {
      await page
        .locator('.app-list:visible')
        .evaluate(
          (list) =>
            (list.scrollTop = list.scrollTop + list.clientHeight < list.scrollHeight - 1 ? list.scrollTop + 200 : 0),
        )
      await page.waitForTimeout(100)
    }
    expect(await row.getAttribute('aria-checked')).toBe('true')
    await row.click()
  }
  await look(page, 'mass-group')
  await page.getByRole('button', { name: /^下一步.*23人/ }).click()

  await tap(page, '话术')
  await page.getByText('您好，您关注的新款到店了，方便时来试试。').click()
  await tap(page, '发送')
  await tap(page, '商品')
  const goods = page.getByRole('radio').first()
  const name = (await goods.locator('b').textContent())!
  await goods.click()
  await look(page, 'mass-goods')
  await tap(page, '确定')
  await page.locator('.mass-item').getByText(name).waitFor()

  await page.reload()
  await page.locator('.mass-item').getByText(name).waitFor()
  expect(outbox(world)).toEqual([])
  await look(page, 'mass-message')
  await page.getByRole('button', { name: /^发送.*23人/ }).click()
  await page.getByText('发给 23 位客户？').waitFor()
  await look(page, 'mass-question')
  expect(outbox(world)).toEqual([])
  await tap(page, '发送')

  await page.getByText('23位联系人').first().waitFor()
  await page.getByText('[商品]').waitFor()
  await look(page, 'mass-log')
  const ids = buyers.filter((buyer) => !left.includes(buyer)).map(({ id }) => id)
  expect(outbox(world).map(({ customers }) => customers.map(({ id }) => id))).toEqual([ids, ids])
  expect(outbox(world).map(({ msgInfo }) => msgInfo)).toMatchObject([
    { contentTypeId: 5, contentKeyId: 1, data: '您好，您关注的新款到店了，方便时来试试。' },
    { contentTypeId: 2, contentKeyValue: '' },
  ])
  expect(JSON.parse(outbox(world)[1].msgInfo.data)).toMatchObject({ goods_name: name })

  // The next message is empty.
  await page.goBack()
  await page.goBack()
  await page.goBack()
  await openFunction('新建群发')
  await page.getByText('选择客户').waitFor()
  expect(await page.getByLabel('消息内容').inputValue()).toBe('')
  expect(await page.locator('.mass-item').count()).toBe(0)
})
