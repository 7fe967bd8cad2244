import { afterAll, expect, test } from 'vitest'
import { keptText, newFolder, openOwnDevice, phone, signIn, startServer } from './shop'

const app = await startServer()
afterAll(() => app.stop())

const products = Array.from({ length: 1200 }, (_, index) => ({
  skuId: index + 1,
  skuName: `衬衫${index + 1}`,
  groupId: 1,
}))

/** Opens the device; the back end returns this many products, and then stops answering. */
async function open(folder: string, last = Infinity) {
  const page = await openOwnDevice({ ...phone, serviceWorkers: 'block' }, folder)
  const asked: number[] = []
  await page.route('**/SkuManagement/GetProductDetail', async (route) => {
    const { skipCount, MaxResultCount } = route.request().postDataJSON()
    asked.push(skipCount)
    const items = products.slice(skipCount, skipCount + MaxResultCount)
    if (skipCount < last)
      await route.fulfill({ json: { success: true, result: { totalCount: products.length, items } } })
  })
  await signIn(page, app.address, 'office')
  return { page, asked }
}

test('after the app was killed, it offers to continue the download from where it was', async () => {
  const folder = newFolder()
  const { page } = await open(folder, 499)
  await page.goto(`${app.address}/#/pages/inv/dataSync/dataSync`)
  await page.getByText('商品资料').click()
  await page.getByRole('button', { name: '下载' }).click()
  await page.getByText('500 / 1200').waitFor()
  await expect.poll(() => keptText(page, 'downLoadTaskCache')).toContain('"currentCount":500')
  const killed = new Promise((resolve) => page.context().once('close', resolve))
  const browser = await page.context().newCDPSession(page)
  void browser.send('Browser.crash').catch(() => {})
  await killed

  const again = await open(folder)
  await again.page.getByRole('button', { name: '继续下载' }).click()
  await again.page.getByText('数据同步完成').waitFor()
  expect(again.asked).toEqual([499, 998])
  await again.page.context().close()
})
