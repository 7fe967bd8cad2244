import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, installs, look, openDevice, phone, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(
  async () => void (shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), productCount: 1000 } })),
)
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const onPage = (page: Page, name: string) => page.locator(`[data-route="pages/inv/${name}"]`)
const orderPage = 'stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
const goTo = async (page: Page, name: string, query = '') => {
  await page.evaluate((address) => void (location.hash = address), `/pages/inv/${name}${query}`)
  await onPage(page, name).waitFor()
}

async function scan(page: Page, codes: string[], total: string) {
  await page.getByRole('button', { name: /^确定/ }).waitFor()
  for (const code of codes) await typeCode(page, code)
  await page.getByText(`确定（${total} 件）`).click()
  await onPage(page, 'offlineScan/offlineScan').waitFor({ state: 'detached' })
}

test('two zones are counted without a network, with a restart of the app, and are submitted once each', async () => {
  const { world } = shop.sandbox
  const goods = catalogue(world).skus
  const many = goods.filter((sku) => sku.skuId >= 100_000).slice(0, 991)
  const few = goods.slice(0, 10)

  const page = await openDevice({ ...phone, ...installs })
  await page.goto(shop.address)
  await page.getByText('七天内自动登录').first().click()
  await page.getByText('manager@demo.com').click()
  await page.getByRole('heading', { name: '人民路店' }).waitFor()
  await page.evaluate(() => navigator.serviceWorker.ready)
  await goTo(page, 'dataSync/dataSync')
  await page.getByText('商品资料').click()
  await page.getByRole('button', { name: '下载' }).click()
  await page.getByText('数据同步完成').waitFor()
  await page.goBack()

  // Downloads what is needed while there is still a network.
  await goTo(page, 'stocktakingOrder/stocktakingOrderList', '?type=2')
  await page.getByRole('button', { name: '新增' }).click()
  await onPage(page, orderPage).waitFor()
  await page.getByRole('button', { name: '今天' }).click()
  await page.getByRole('button', { name: /盘点范围/ }).click()
  await page.getByRole('button', { name: '实盘商品' }).click()
  await tap(page, '保存')
  for (const zone of ['A', 'B']) {
    await page.getByRole('button', { name: '新建分区' }).click()
    await page.locator('.sheet input').fill(zone)
    await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
    await page.locator('.sheet').waitFor({ state: 'detached' })
  }
  await look(page, 'stocktaking-zones')
  const order = billsOf(world, stockcount).at(-1)!

  await page.context().setOffline(true)
  // Most of zone A, in the state that a scan page leaves after a reload.
  const changes = many.map((sku) => ({
    line: { ...sku, firstQty: 2, batchNo: '' },
    place: { billCode: order.billCode, locationCode: 'A', groupId: 1 },
    cause: 'scan',
    gone: false,
  }))
  await page.evaluate(
    (text) => sessionStorage.setItem('unwrittenLines', `{"at":${Date.now()},"changes":${text}}`),
    JSON.stringify(changes),
  )
  await page.getByText('A', { exact: true }).last().click()
  await page.getByRole('button', { name: '扫描', exact: true }).click()
  await scan(page, [many[0].barcode, many[990].barcode], '1,984')

  const later = await page.context().newPage()
  await page.close()
  await later.goto(shop.address)
  await later.getByRole('heading', { name: '人民路店' }).waitFor()
  await goTo(later, 'stocktakingOrder/stocktakingOrderList', '?type=2')
  await later.getByText(order.billCode).click()
  await later.getByText('1,984').first().waitFor()
  await later.getByText('B', { exact: true }).last().click()
  await later.getByRole('button', { name: '扫描', exact: true }).click()
  const codes = few.map((sku) => sku.barcode)
  await scan(later, [...codes, ...codes, codes[3]], '21')
  await look(later, 'stocktaking-counted')

  await later.context().setOffline(false)
  // The second page of lines is stored by the back end, but the response is lost.
  await later.evaluate(() => {
    const { fetch } = window
    let pages = 0
    window.fetch = async (input, init) => {
      const reply = await fetch(input, init)
      if (String(input).endsWith('InvStockcountManagement/AppUpdate') && ++pages === 2)
        throw new TypeError('connection lost')
      return reply
    }
  })
  await tap(later, '提交')
  await later.getByRole('button', { name: /^追加/ }).click()
  await later.getByRole('button', { name: '确定' }).click()
  await later.getByText('上次提交中断，已提交 1/3 页').waitFor()
  await look(later, 'stocktaking-interrupted')
  await later.getByRole('button', { name: '继续' }).click()
  await later.getByText('冻结成功').waitFor()

  const counted = new Map([...many, ...few].map((sku) => [sku.skuId, 2]))
  for (const { skuId } of [many[0], many[990], few[3]]) counted.set(skuId, 3)
  expect(order.lines).toHaveLength(1001)
  expect(new Map(order.lines.map((line) => [line.skuId, line.firstQty]))).toEqual(counted)

  await tap(later, '送审')
  await tap(later, '审核')
  await onPage(later, orderPage).getByText('已生效').waitFor()
  await look(later, 'stocktaking-effective')
  expect([many[0], many[5], few[0], few[3]].map((sku) => stock(world).qty(21, sku.skuId))).toEqual([3, 2, 2, 3])
})
