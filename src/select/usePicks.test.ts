import { afterEach, beforeAll, expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { definePages, pages, registerPages, storage } from '@/platform'
import { openPage } from '#test/openPage'
import { usePicks } from './usePicks'

const taken: string[] = []
const part = (key: string) =>
  defineComponent(() => {
    const { pick } = usePicks({ [key]: (rows) => taken.push(`${key}: ${rows.map(({ id }) => id)}`) })
    return () => h('button', { onClick: () => pick({ key, options: [{ id: 1 }] }) }, `选${key}`)
  })
const asking = defineComponent(() => () => [h(part('仓库')), h(part('组织'))])
let page: Awaited<ReturnType<typeof openPage>>

beforeAll(() => registerPages(definePages('asking', { page: { load: async () => ({ default: asking }) } })))
afterEach(() => page.close())

test('each part of a page takes its own answers, once', async () => {
  page = await openPage('asking/page')
  for (const [key, data] of [['组织', [{ id: 1 }, { id: 2 }]], ['仓库', { id: 3 }]] as const) {
    await page.tap(`选${key}`)
    storage.set('selectResult', { key, data })
    await pages.root.back()
    await page.settle()
  }
  expect(taken).toEqual(['组织: 1,2', '仓库: 3'])
  expect(storage.get('selectResult')).toBeUndefined()
})
