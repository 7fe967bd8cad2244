import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { closeBrowser, installs, look, openDevice, phone, startServer } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** A device that remembers the store manager, after a first day. Installing the app takes up to a minute on a busy machine. */
async function rememberedDevice() {
  const page = await openDevice({ ...phone, ...installs })
  await page.goto(shop.address)
  await page.getByText('七天内自动登录').first().click()
  await page.getByText('manager@demo.com').click()
  await page.getByRole('heading', { name: '人民路店' }).waitFor()
  await page.getByText('店务').first().waitFor()
  await page.evaluate(() => navigator.serviceWorker.ready)
  // Large values are written a moment after they have changed.
  await page.waitForTimeout(800)
  const context = page.context()
  await page.close()
  return context
}

test('a remembered user starts without a network and finds the launcher as it was', async () => {
  const device = await rememberedDevice()
  await device.setOffline(true)
  const later = await device.newPage()
  await later.goto(shop.address)
  await later.getByText('当前无网络，正在离线使用').waitFor()
  await later.getByRole('heading', { name: '人民路店' }).waitFor()
  await later.getByText('店务').first().waitFor()
  await look(later, 'offline')
})

test('while the network hangs, a remembered user sees the menu at once; the shop may still require a code', async () => {
  const device = await rememberedDevice()
  let answers = () => {}
  const silence = new Promise<void>((end) => (answers = end))
  await device.route(/\/(api|connect)\//, (route) => silence.then(() => route.continue()))
  const strictShops = shop.sandbox.world.keep('strictShops', () => new Set<number>()).add(11)
  onTestFinished(() => strictShops.clear())
  const later = await device.newPage()
  await later.goto(`${shop.address}/#/pages/login/login`)
  await later.getByRole('heading', { name: '人民路店' }).waitFor()
  await later.getByText('POS收银').first().waitFor()
  answers()
  await later.getByText('本店登录需要手机').waitFor()
  await look(later, 'shop-code')
})

test('when another user signs in, the older window stops', async () => {
  const first = await openDevice({ ...phone, ...installs })
  await first.goto(shop.address)
  await first.getByText('manager@demo.com').click()
  await first.getByRole('heading', { name: '人民路店' }).waitFor()
  const second = await first.context().newPage()
  await second.goto(shop.address)
  await second.getByText('office@demo.com').click()
  await second.getByRole('heading', { name: '示范零售' }).waitFor()
  await first.getByText('此窗口已停用').waitFor()
  await first.getByRole('button', { name: '重新加载' }).click()
  await first.getByText('manager@demo.com').waitFor()
})

test('an address opens its page above the first one, and an unknown one says so', async () => {
  const page = await openDevice({ ...phone, ...installs })
  await page.goto(`${shop.address}/#/pages/index/help/help`)
  await page.locator('[data-route="pages/index/help/help"]').waitFor()
  await page.goBack()
  await page.getByPlaceholder('密码').waitFor()
  await page.goto(`${shop.address}/#/pages/nowhere`)
  await page.getByText('页面不存在').waitFor()
  expect(page.url()).toContain('pages/login/login')
})
