import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, openOwnDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('after a sign-out none of the user’s data is left on the device', async () => {
  const page = await openOwnDevice(phone)
  const asked = new Set<string>()
  page.on('request', (request) => {
    if (request.method() === 'GET' && request.url().includes('/api/')) asked.add(request.url())
  })
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/Buyer/person/person`)
  await page.getByText('李敏').first().waitFor()
  // Waits for this row, because it appears late and moves the button.
  await page.locator('.person').getByText('会员', { exact: true }).waitFor()
  await tap(page, '退出登录')
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).click()
  await page.locator('[data-route="pages/login/login"]').waitFor()

  const cached = await page.evaluate(
    async (addresses) => {
      const found: string[] = []
      for (const address of addresses) {
        const reply = await fetch(address, { cache: 'only-if-cached', mode: 'same-origin' }).catch(() => undefined)
        if (reply?.ok) found.push(address)
      }
      return found
    },
    [...asked],
  )
  expect(asked.size).toBeGreaterThan(3)
  expect(cached).toEqual([])
  await page.context().close()
})
