import { afterEach, expect, test } from 'vitest'
import { openPage, refused } from '#test/openPage'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const article = (id: number, classification: string) => ({ id, title: `文章${id}`, classification })
const groups = [[article(11, '扫码'), article(12, '扫码'), article(13, '扫码')], [article(14, '登录')]]

test('articles stand under their classification, and one opens with its text', async () => {
  page = await openPage('pages/index/help/help', {
    replies: {
      'GloAppHelp/GetAppHelpList': groups,
      'GloAppHelp/Get': { title: '文章12', releaseTime: '2026-05-01T00:00:00Z', content: '<p>按扫描键</p>' },
    },
  })
  expect(page.sent('GloAppHelp/GetAppHelpList')).toEqual([{ groupId: 1 }])
  expect(page.text()).toMatch(/扫码 文章11 文章12 文章13 登录 文章14/)
  await page.tap('文章12')
  await expect.poll(() => page.sent('GloAppHelp/Get')).toEqual([{ id: '12' }])
  await expect.poll(() => page.text()).toMatch(/文章12 发布时间：2026\/05\/01 \d\d:00:00 按扫描键/)
})

test('an article without a date has no line for one', async () => {
  page = await openPage('pages/index/helpDetail/helpDetail?id=4', {
    replies: { 'GloAppHelp/Get': { title: '文章4', releaseTime: null } },
  })
  expect(page.text()).toContain('文章4')
  expect(page.text()).not.toContain('发布时间')
})

test('without a sign-in the help page requests nothing, and says why it is empty', async () => {
  page = await openPage('pages/index/help/help', { user: null })
  expect(page.text()).toMatch(/暂无数据 登录后可查看帮助内容/)
  expect(page.sent('GloAppHelp/GetAppHelpList')).toEqual([])
})

test('a list that failed can be asked for again', async () => {
  page = await openPage('pages/index/help/help', { replies: { 'GloAppHelp/GetAppHelpList': refused('忙') } })
  expect(page.text()).not.toContain('暂无数据')
  page.replies['GloAppHelp/GetAppHelpList'] = []
  await page.tap('重试')
  expect(page.text()).toContain('暂无数据')
})
