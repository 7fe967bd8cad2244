import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { customersOf } from '../../server/sandbox/guider/customers'
import { endGuideTokens } from '../../server/sandbox/guider/guides'
import { talksOf } from '../../server/sandbox/guider/talks'
import { tasksOf } from '../../server/sandbox/guider/visits'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openGuide() {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('导购', { exact: true }).first().click()
  return page
}
const place = (page: Page, name: string) => page.locator('.bottom-tabs').getByText(name, { exact: true }).last().click()

test('a manager looks after a customer whose birthday is near, and sees their own rank', async () => {
  const { world } = shop.sandbox
  const manager = 1002
  const page = await openGuide()

  // Finds a customer whose birthday is tomorrow.
  const [customer] = customersOf(world, manager).filter(
    ({ id, birth }) =>
      id &&
      birth.day === new Date(Date.now() + 86_400_000).getDate() &&
      birth.month === new Date(Date.now() + 86_400_000).getMonth() + 1,
  )
  await page.locator('.guide-faces').getByText(customer.name).click()
  await page.getByText(customer.mobile).waitFor()
  const before = [...customer.tagIds]
  await tap(page, '添加标签')
  await page.getByRole('checkbox', { name: '上装 L' }).click()
  await page.locator('.sheet').getByRole('button', { name: '保存' }).click()
  await page.locator('.member-tags').getByText('上装 L').waitFor()
  expect(customer.tagIds).toEqual([6, ...before])
  await look(page, 'guider-member')
  await page.goBack()

  // The service was restarted, so the guide's token is no longer valid. It is renewed without the guide noticing.
  endGuideTokens(world)
  await tap(page, '消息')
  await page.getByText('好的，生日有优惠吗？').click()
  await page.getByText('上次买的裤子很合身').waitFor()
  await tap(page, '更多')
  await tap(page, '优惠券')
  await page.getByText('满 300 减 50，不与积分同用').click()
  await page.locator('.bubble.guide').getByText('满300元可用').waitFor()
  await page.getByPlaceholder('输入消息').fill('生日快乐！')
  await tap(page, '发送')
  await expect
    .poll(
      () =>
        talksOf(world, manager)
          .find(({ customer: { name } }) => name === '刘洋')!
          .messages.at(-1)!.content,
    )
    .toBe('生日快乐！')
  await look(page, 'guider-chat')
  await page.goBack()
  await page.goBack()

  await place(page, '我的')
  await page.locator('.function-tiles').getByText('任务管理').click()
  await page.getByText('新年上新邀约').click()
  await page.getByText('待回访').first().click()
  await page.getByRole('radio', { name: '电话回访' }).click()
  await page.getByRole('radio', { name: '已访受欢迎' }).click()
  await page.getByPlaceholder('请描述此次回访的情况').fill('周六带女儿来试')
  await tap(page, '保存')
  await page.locator('.list-card').getByText('已访受欢迎').waitFor()
  expect(tasksOf(world, manager)[0].visits[0]).toMatchObject({ modeId: 2, resultId: 3, remark: '周六带女儿来试' })
  await page.goBack()
  await page.goBack()

  await place(page, '排行榜')
  await page.getByText('月榜').click()
  await page.getByText('销冠榜').click()
  await page.locator('.rank-row').getByText('李敏').waitFor()
  await look(page, 'guider-ranking')

  // After a reload the rights are loaded before anything is shown.
  await page.reload()
  await page.locator('.bottom-tabs').getByText('排行榜').waitFor()
})

test("a sign-out leaves only a guide's shortcuts, and the next guide sees their own customers", async () => {
  const { world } = shop.sandbox
  const page = await openGuide()
  await tap(page, '添加快捷方式')
  await tap(page, '任务管理')
  await tap(page, '朋友圈')
  await tap(page, '保存')
  await page.locator('.function-tiles').getByText('朋友圈').waitFor()
  await look(page, 'guider-home')

  await tap(page, '返回')
  await page.locator('[data-route="pages/home/home"]').waitFor()
  await page.getByText('我的', { exact: true }).last().click()
  await page.getByText('退出登录').click()
  await page.getByRole('button', { name: /退出/ }).last().click()
  await page.getByPlaceholder('手机号/授权账号').waitFor()
  expect(
    await page.evaluate(() =>
      Object.keys(localStorage).filter((name) =>
        ['Authorization', 'guiderMess', 'paraValue', 'entrance'].includes(name),
      ),
    ),
  ).toEqual(['entrance'])

  await page.getByPlaceholder('手机号/授权账号').fill('area@demo.com')
  await page.getByPlaceholder('密码').fill('demo1234')
  await tap(page, '登录')
  await page.locator('.sheet').getByText('解放路店').click()
  await page.getByText('导购', { exact: true }).first().click()
  await page.locator('.function-tiles').getByText('朋友圈').waitFor()
  await place(page, '会员')
  await page.getByText(customersOf(world, 1003)[1].name).waitFor()
  expect(await page.getByText(customersOf(world, 1002)[2].name).count()).toBe(0)
})
