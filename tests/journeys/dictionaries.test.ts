import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let office: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (office = await startServer()))
afterAll(async () => {
  office.stop()
  await closeBrowser()
})

test('from the goods list the office adds, moves and finds a category, and disables goods', async () => {
  const page = await openDevice(phone)
  const text = (name: string) => page.getByText(name, { exact: true }).filter({ visible: true }).last()
  await signIn(page, office.address, 'office')
  await page.getByText('资料', { exact: true }).first().click()
  await tap(page, '商品')
  await text('纯棉圆领上衣').waitFor()
  await look(page, 'goods')

  await tap(page, '更多')
  await tap(page, '类目')
  await text('全部商品').click()
  await text('裤装').waitFor()
  await tap(page, '新增')
  await page.getByLabel('名称', { exact: true }).last().fill('衬衫')
  await page.getByLabel('编码', { exact: true }).last().fill('SHIRT')
  await tap(page, '保存')
  await page.getByText('更新成功').waitFor()
  await text('衬衫').click()
  await page.locator('button.cell', { hasText: '上级类目' }).click()
  await page.getByPlaceholder('搜索名称').fill('上衣')
  await page.keyboard.press('Enter')
  await text('上衣').click()
  await tap(page, '保存')
  await text('衬衫').waitFor({ state: 'detached' })
  await page.goBack()

  await page.getByPlaceholder('类目名称').fill('衬衫')
  await page.keyboard.press('Enter')
  await text('衬衫').waitFor()
  expect(await text('上衣').isVisible()).toBe(true)
  await look(page, 'category-tree')
  await page.goBack()

  await tap(page, '更多')
  await tap(page, '编辑')
  await text('纯棉圆领上衣').click()
  await tap(page, '停用')
  await tap(page, '停用 (1)')
  await page.getByText('停用成功').waitFor()
})
