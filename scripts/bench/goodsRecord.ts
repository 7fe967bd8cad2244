// Goods with 1,000 SKUs, on a slow terminal: their code is typed letter by letter.
import { saveGoods } from '../../server/sandbox/masterData/saveGoods'
import { anyCase, type Request } from '../../server/sandbox/service'
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { buildSKU, type Spec } from '../../src/pages/masterData/goods/record/skus'
import { median, slowDown, watchLongestTask } from './_page'

const app = await startServer()
const spec = (specId: number, specName: string, count: number): Spec => ({
  specId,
  specName,
  basSpecgroupId: specId,
  productSpecValue_GrandTable: Array.from({ length: count }, (_, at) => ({
    specId,
    specValueId: specId * 1000 + at,
    specValueCode: `${specId}${at + 10}`,
    specValueName: `${specName} ${at + 1}`,
  })),
})
const goods = {
  productCode: 'BIG',
  productName: '千色外套',
  groupId: 1,
  unitId: 1,
  retailPrice: 99,
  purchasePrice: 40,
  costPrice: 40,
  vipPrice: 99,
  wholePrice: 50,
  discount: 1,
}
const productSpec_ChildTable = [spec(1, '颜色', 50), spec(2, '尺码', 20)]
const record = {
  ...goods,
  ouId: 3,
  categoryId: 3,
  status: 1,
  productSpec_ChildTable,
  sku_ChildTable: buildSKU(goods, productSpec_ChildTable).map((sku, at) => ({ ...sku, barcode: `88${at}` })),
}
saveGoods({ world: app.sandbox.world, input: anyCase(record), body: record } as unknown as Request)

const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'office')
await page.getByText('资料', { exact: true }).first().click()
await page.getByRole('button', { name: '商品', exact: true }).click()

/** Types a code into the record of these goods, and returns how long a letter takes. */
async function type(code: string, name: string) {
  await page.getByPlaceholder('名称/编码').fill(code)
  await page.keyboard.press('Enter')
  await page.getByText(name).click()
  await page.getByText('更多资料').waitFor()
  const session = await slowDown(page, 4)
  await page.waitForTimeout(1000)
  const longest = await watchLongestTask(page)
  const times = await page.evaluate(async () => {
    const field = [...document.querySelectorAll<HTMLInputElement>('input[aria-label="编码"]')].find(
      ({ offsetParent }) => offsetParent,
    )!
    const times: number[] = []
    for (const letter of 'JACKET-2027-AUTUMN') {
      await new Promise((resolve) => setTimeout(resolve, 100))
      const began = performance.now()
      field.value += letter
      field.dispatchEvent(new Event('input', { bubbles: true }))
      await Promise.resolve()
      // Forces the layout, to include it.
      void field.offsetHeight
      times.push(performance.now() - began)
    }
    return times
  })
  const task = await longest()
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await page.goBack()
  await page.getByRole('button', { name: '不保存退出', exact: true }).click()
  return `${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}), longest task ${task.toFixed(0)} ms of its own`
}
const few = await type('YM1003', '轻薄羽绒马甲')
console.log(
  `   one letter of the code, four times slower, with 1,000 SKUs: ${await type('BIG', '千色外套')} (aim: under 50); with six: ${few}`,
)
await closeBrowser()
app.stop()
