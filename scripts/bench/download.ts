// 100,000 products come into the local database while the user goes on working.
import { openOwnDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { slowDown, watchLongestTask } from './_page'

const products = Array.from({ length: 100_000 }, (_, i) => ({
  skuId: i + 1,
  skuCode: `QH${i}-1-M`,
  skuName: `纯棉圆领上衣 白 / M ${i}`,
  barcode: `69${i * 7919}`,
  barcode1: `QM${i}`,
  productId: i >> 3,
  productCode: `QH${i >> 3}`,
  productName: '纯棉圆领上衣',
  specName: '白 / M',
  colorName: '白',
  sizeName: 'M',
  unitId: 1,
  unitName: '件',
  brandId: 1,
  brandName: '青禾',
  categoryId: 1,
  categoryName: '上衣',
  retailPrice: 129,
  ouIds: [3, 31, 32, 33],
  uniqueMgt: false,
  lotMgt: false,
  validityMgt: false,
  validDays: 0,
  isCombine: false,
  serviceProductEnabled: false,
  supplierName: '华美制衣',
  status: 1,
  groupId: 1,
  createdTime: '2026-03-15T08:00:00.000Z',
  modifiedDate: '2026-03-15T08:00:00.000Z',
  remark: '',
}))

/** Written before anybody waits for them: the page shares the processor with the server. */
const rows = products.map((product) => JSON.stringify(product))

const app = await startServer()
console.log('   100,000 products')

/** The memory of the page's script after a garbage collection, in MB. */
async function memory(page: Awaited<ReturnType<typeof openOwnDevice>>) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
}

for (const slower of [1, 4]) {
  const page = await openOwnDevice({ ...phone, serviceWorkers: 'block' })
  await page.route('**/SkuManagement/GetProductDetail', async (route) => {
    const { skipCount, MaxResultCount } = route.request().postDataJSON()
    const items = rows.slice(skipCount, skipCount + MaxResultCount).join()
    await route.fulfill({
      body: `{"success":true,"result":{"totalCount":${rows.length},"items":[${items}]}}`,
      contentType: 'application/json',
      headers: { date: new Date().toUTCString() },
    })
  })
  await signIn(page, app.address, 'office')
  await page.goto(`${app.address}/#/pages/inv/dataSync/dataSync`)
  await page.getByText('商品资料').click()
  await page.waitForTimeout(1000)
  const memoryBefore = await memory(page)
  await slowDown(page, slower)
  const longest = await watchLongestTask(page)
  const start = Date.now()
  await page.getByRole('button', { name: '下载' }).click()
  await page.getByText('数据同步完成').waitFor({ timeout: 600_000 })
  const seconds = (Date.now() - start) / 1000
  const task = await longest()
  const memoryChange = `${memoryBefore.toFixed(1)} → ${(await memory(page)).toFixed(1)} MB`
  console.log(
    `   processor at 1/${slower}: ${seconds.toFixed(0)} s, longest task ${task.toFixed(0)} ms of its own (aim: under 50), memory ${memoryChange}`,
  )
  await page.context().close()
}
app.stop()
