import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { ServerError } from '@/api'
import { definePages, pages, registerPages } from '@/platform'
import { noConnection, openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import type { SelectRequest } from './kept'
import { usePicks } from './usePicks'

const taken: string[] = []
const part = (key: string, request: Partial<SelectRequest>) =>
  defineComponent(() => {
    const { pick } = usePicks({
      [key]: (rows) => taken.push(`${key}: ${rows.map(({ id, itemName }) => id ?? itemName)}`),
    })
    return () => h('button', { onClick: () => pick({ key, ...request }) }, `选${key}`)
  })
const refused = defineComponent(() => {
  usePicks({ 客户: () => Promise.reject(new ServerError('该客户已停用')) })
  return () => undefined
})
const asking = defineComponent(() => () => [
  h(refused),
  h(part('仓库', { control: 'stock' })),
  h(part('组织', { control: 'ou' })),
  h(part('方式', { control: 'dict', title: '运输方式' })),
])
let page: Awaited<ReturnType<typeof openPage>>

beforeAll(() => registerPages(definePages('asking', { page: { load: async () => ({ default: asking }) } })))
beforeEach(() => void taken.splice(0))
afterEach(() => page.close())

test('each part of a page takes the choices that it asked for, and only once', async () => {
  page = await openPage('asking/page')
  for (const [key, data] of [
    ['组织', [{ id: 1 }, { id: 2 }]],
    ['仓库', { id: 3 }],
  ] as const) {
    await page.tap(`选${key}`)
    storage.set('selectResult', { key, data })
    await pages.root.back()
    await page.settle()
  }
  expect(taken).toEqual(['组织: 1,2', '仓库: 3'])
  expect(storage.get('selectResult')).toBeUndefined()
})

test('the user reads why a choice could not be taken', async () => {
  page = await openPage('asking/page')
  await page.tap('选仓库')
  storage.set('selectResult', { key: '客户', data: { id: 1 } })
  await pages.root.back()
  await page.settle()
  expect(page.text()).toContain('该客户已停用')
})

const ways = (count: number) =>
  ['陆运', '空运', '铁路', '水运', '快递', '自提', '专车'].slice(0, count).map((itemName) => ({ itemName }))
test.each<[string, Replies[string], string[]]>([
  ['up to six are chosen in a sheet', ways(6), ['方式: 空运']],
  ['more stand on their page', ways(7), []],
  ['what did not come is asked again on its page', noConnection(), []],
])('choosing from a dictionary: %s', async (_case, reply, expected) => {
  page = await openPage('asking/page', { replies: { 'DataDictionary/GetDictItem': reply } })
  await page.tap('选方式')
  if (expected.length) await page.tap('空运')
  expect([taken, pages.root.pages.length]).toEqual([expected, expected.length ? 1 : 2])
})
