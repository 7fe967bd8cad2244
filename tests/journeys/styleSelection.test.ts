import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let retailer: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (retailer = await startServer()))
afterAll(async () => {
  retailer.stop()
  await closeBrowser()
})

const shown = (page: Page, text: string) => page.getByText(text).filter({ visible: true }).first().waitFor()
/** Opens one of the stages from the buyer's home page. `home` returns there. */
const stage = (page: Page, name: string) => page.locator('.menu-tiles .tile', { hasText: name }).click()
async function home(page: Page) {
  while (!(await page.locator('[data-route="pages/Buyer/index/index"]').isVisible())) await page.goBack()
}
const tick = (page: Page, name: string) => page.locator('.list-row', { hasText: name }).locator('input').check()

test('a plan becomes styles: assigned, accepted, designed, scored, audited, and one of them chosen', async () => {
  const [head, buyer] = await Promise.all([openDevice(phone), openDevice(phone)])
  await Promise.all([signIn(head, retailer.address, 'office'), signIn(buyer, retailer.address, 'buyer')])
  await head.getByRole('tab', { name: '连锁' }).click()
  for (const page of [head, buyer]) await page.getByText('商品企划', { exact: true }).click()
  await shown(head, '任务广场')
  await look(head, 'styleSelection-home')

  await stage(head, '任务广场')
  await tick(head, '夹克')
  await tick(head, '风衣')
  await look(head, 'styleSelection-square')
  await tap(head, '分配')
  await tap(head, '确定')
  await shown(head, '请分配传款人')
  await head.getByRole('button', { name: '分配传款人' }).click()
  await head.getByText('顾宁', { exact: true }).last().click()
  await head.getByRole('button', { name: '款图评分规则' }).click()
  await head.getByText('十分制，取平均分').click()
  await look(head, 'styleSelection-assignment')
  await tap(head, '确定')
  await shown(head, '分配成功')
  await home(head)

  await stage(buyer, '任务广场')
  await shown(buyer, '衬衫')
  await tick(buyer, '衬衫')
  await tap(buyer, '接任务')
  await shown(buyer, '已接 1 个任务')
  await buyer.getByRole('tab', { name: /已安排/ }).click()
  for (const task of ['夹克', '风衣', '衬衫']) await shown(buyer, task)
  await home(buyer)

  await stage(buyer, '智能传款')
  await shown(buyer, '短外套')
  await look(buyer, 'styleSelection-mapping')
  const picture = await buyer.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 900 })
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#8ea6bd'
    pen.fillRect(0, 0, 900, 900)
    return canvas.toDataURL('image/png').split(',')[1]
  })
  await buyer
    .locator('.list-card', { hasText: '短外套' })
    .locator('input[type=file]')
    .setInputFiles({ name: '外套.png', mimeType: 'image/png', buffer: Buffer.from(picture, 'base64') })
  await buyer.getByRole('button', { name: '使用' }).click()
  await buyer.getByRole('button', { name: '发布' }).click()
  await shown(buyer, '请输入设计号')
  await buyer.getByLabel('设计号').fill('SJ-900')
  await buyer.locator('button.cell', { hasText: '商品标签' }).click()
  await tap(buyer, '户外')
  await tap(buyer, '确定')
  await look(buyer, 'styleSelection-style')
  await tap(buyer, '发布')
  await home(buyer)

  await stage(head, '图款打分')
  await head.locator('.list-card', { hasText: 'SJ-900' }).click()
  await head.getByRole('button', { name: '8', exact: true }).click()
  await look(head, 'styleSelection-score')
  await tap(head, '确定')
  await shown(head, '打分成功')
  await home(head)

  await stage(head, '发布审核')
  const coats = head.locator('.list-card', { hasText: '短外套' })
  await coats.getByRole('checkbox').nth(0).check()
  await coats.getByRole('checkbox').nth(2).check()
  await look(head, 'styleSelection-publish')
  await tap(head, '通过 (2)')
  await look(head, 'styleSelection-opinion')
  await tap(head, '确认通过')
  await shown(head, '款，不错哦！')
  await head.getByRole('checkbox').first().waitFor()
  await coats
    .getByRole('button', { name: /^查看款式/ })
    .nth(1)
    .click()
  await tap(head, '不通过')
  await head.getByRole('textbox', { name: '理由' }).fill('领口太高 & 显短 #2')
  await tap(head, '确定')
  await shown(head, '审核成功')
  await home(head)

  await stage(head, '选款终审')
  await head.locator('.list-card', { hasText: 'SJ-900' }).click()
  await shown(head, '8分')
  await look(head, 'styleSelection-final')
  await tap(head, '通过')
  await tap(head, '确定')
  await shown(head, '审核成功')
  await home(head)

  await stage(head, '员工进度')
  await look(head, 'styleSelection-schedule')
  await head.locator('.list-card', { hasText: '短外套' }).click()
  await shown(head, '未通过')
  await look(head, 'styleSelection-progress')
  expect(await head.locator('.schedule-section').allInnerTexts()).toEqual([
    expect.stringMatching(/^通过\s+9分\s+8分$/),
    expect.stringContaining('未通过'),
  ])
})
