import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** An entry of the tree. */
const pick = (page: Page, name: string) => page.locator(`[data-route$="selectTree"] >> text="${name}"`).click()

test('a new clerk can sign in until disabled, and then not even on a device that remembers them', async () => {
  const office = await openDevice(phone)
  await signIn(office, shop.address, 'office')
  await tap(office, '资料')
  await tap(office, '职员')
  await tap(office, '新增')
  await office.getByLabel('名称', { exact: true }).fill('许倩')
  await office.getByRole('button', { name: /^业务组织/ }).click()
  await pick(office, '示范零售')
  await office.getByRole('button', { name: /^部门/ }).click()
  await pick(office, '运营部')
  await office.getByRole('button', { name: /^职员类型/ }).click()
  await office.getByRole('checkbox', { name: '收银员' }).click()
  await tap(office, '保存（1）')
  await tap(office, '新增 所属店铺')
  await office.getByRole('checkbox', { name: /解放路店/ }).click()
  await tap(office, '保存（1）')
  await office.getByRole('button', { name: '收银员', exact: true }).click()
  await look(office, 'newClerk')
  await tap(office, '保存')
  await office.getByText('保存成功').waitFor()
  await tap(office, '返回')
  await office.getByPlaceholder('名称/编码').fill('许倩')
  await office.getByPlaceholder('名称/编码').press('Enter')
  await office.getByRole('button', { name: /许倩.*解放路店/ }).waitFor()
  await tap(office, '返回')

  await tap(office, '用户资料')
  await tap(office, '新增')
  for (const [field, value] of [
    ['用户编码', 'xuqian'],
    ['用户名称', '许倩'],
    ['密码', 'demo1234'],
    ['确认密码', 'demo1234'],
  ])
    await office.getByLabel(field, { exact: true }).fill(value)
  await tap(office, '身份类型')
  await tap(office, '员工')
  await office.getByRole('button', { name: /^员工/ }).click()
  await office.getByRole('radio', { name: /许倩/ }).click()
  for (const terminal of ['通用', '店铺', 'app']) await office.getByRole('checkbox', { name: terminal }).click()
  await tap(office, '保存')
  await expect.poll(() => office.getByLabel('登录账号').inputValue()).toBe('xuqian@demo.com')
  await look(office, 'newUser')

  const clerk = await openDevice(phone)
  await signIn(clerk, shop.address, 'xuqian', { remembered: true })
  await clerk.getByText('解放路店').first().waitFor()
  await look(clerk, 'clerkAtHome')

  await office.getByRole('tab', { name: '停用' }).click()
  await tap(office, '保存')
  await office.getByText('保存成功').waitFor()
  await clerk.reload()
  await clerk.getByText('用户已停用').first().waitFor()
  await look(clerk, 'disabled')
  expect(await clerk.locator('[data-route="pages/login/login"]').isVisible()).toBe(true)
})
