import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let office: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (office = await startServer()))
afterAll(async () => {
  office.stop()
  await closeBrowser()
})

const field = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).last().fill(text)
/** Taps one of a few choices that are shown side by side. */
const pick = (page: Page, name: string) =>
  page.getByText(name, { exact: true }).filter({ visible: true }).last().click()
/** Taps the row with this label, and chooses a record on the page that opens. */
async function choose(page: Page, label: string, ...names: string[]) {
  await page.locator('button.cell', { hasText: label }).last().click()
  for (const name of names) await pick(page, name)
}
/** From the home page of 资料 to a new record of one of its lists. */
async function add(page: Page, list: string) {
  await page.getByRole('button', { name: list, exact: true }).click()
  await tap(page, '新增')
  await page.getByRole('button', { name: '保存', exact: true }).waitFor()
}
async function save(page: Page) {
  await tap(page, '保存')
  await page.getByText('保存成功').waitFor()
  await page.getByRole('button', { name: '删除', exact: true }).waitFor()
}
/** Back to the home page of 资料. */
async function leave(page: Page) {
  for (const route of ['Detail', 'List']) {
    const left = page.locator(`[data-route$="${route}"]`)
    await page.goBack()
    await left.waitFor({ state: 'detached' })
  }
}

test('head office opens a shop with warehouse, contract and clerk, who can sign in until disabled', async () => {
  const page = await openDevice(phone)
  await signIn(page, office.address, 'office')
  await page.getByText('资料', { exact: true }).first().click()

  await add(page, '仓库')
  await field(page, '名称', '古墩店仓')
  await choose(page, '所在地区', '浙江省', '杭州市', '西湖区')
  await save(page)
  await leave(page)

  await add(page, '店铺')
  await field(page, '编码', 'XX')
  await field(page, '名称', '古墩店')
  await choose(page, '业务地区', '华东战区')
  await choose(page, '对应仓库', '古墩店仓')
  await pick(page, '启用')
  await field(page, '姓名', '许倩')
  await field(page, '手机号', '13800138099')
  await choose(page, '门店形象', '旗舰店')
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: '租赁合同.pdf', mimeType: 'application/pdf', buffer: Buffer.from('contract') })
  await page.getByRole('button', { name: '删除 租赁合同.pdf' }).waitFor()
  await look(page, 'new-shop')

  // The shop is created, but the answer never arrives: the app looks for it, and finds it.
  await page.route('**/ShopManagement/Create', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await save(page)
  expect(await page.getByLabel('名称', { exact: true }).last().inputValue()).toBe('古墩店')
  await page.unroute('**/ShopManagement/Create')
  const shops = office.sandbox.world.shops.filter(({ shopName }) => shopName === '古墩店')
  expect(shops).toMatchObject([
    {
      shopCode: 'XX',
      stockName: '古墩店仓',
      status: 1,
      sent: { shopContacts: [{ mobile: '13800138099' }], shopAttachments: [{ fileName: '租赁合同.pdf' }] },
    },
  ])
  await leave(page)

  await add(page, '职员')
  await field(page, '名称', '许倩')
  await choose(page, '业务组织', '示范零售')
  await choose(page, '部门', '运营部')
  await choose(page, '职员类型', '收银员', '保存（1）')
  await tap(page, '新增 所属店铺')
  await pick(page, '古墩店')
  await tap(page, '保存（1）')
  await pick(page, '收银员')
  await save(page)
  await leave(page)

  await add(page, '用户资料')
  await field(page, '用户编码', 'xuqian')
  await field(page, '用户名称', '许倩')
  await field(page, '密码', 'demo1234')
  await field(page, '确认密码', 'demo1234')
  await tap(page, '身份类型')
  await pick(page, '员工')
  await choose(page, '员工', '许倩')
  await pick(page, '店铺')
  await save(page)

  const clerk = await openDevice(phone)
  await signIn(clerk, office.address, 'xuqian')
  await clerk.getByText('古墩店').first().waitFor()
  await look(clerk, 'new-clerk')

  await pick(page, '停用')
  await save(page)
  await clerk.reload()
  await clerk.locator('[data-route="pages/login/login"]').waitFor()
  await look(clerk, 'disabled-clerk')
})
