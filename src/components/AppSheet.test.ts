import { afterEach, expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { definePages, registerPages } from '@/platform'
import { layers } from '@/platform/pages/layers'
import { openPage } from '#test/openPage'
import AppSheet from './AppSheet.vue'

const open = ref(true)
const withSheet = defineComponent(
  () => () =>
    h(
      AppSheet,
      { open: open.value, 'onUpdate:open': (now: boolean) => (open.value = now), title: '数量' },
      () => '正在输入',
    ),
)
registerPages(
  definePages('test/sheets', {
    list: { load: async () => ({ default: withSheet }) },
    above: { load: async () => ({ default: defineComponent(() => () => '上面的页面') }) },
  }),
)
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a page that opens above a sheet covers it, and back closes the page first', async () => {
  page = await openPage('test/sheets/list')
  expect([page.text().includes('正在输入'), layers.length]).toEqual([true, 1])
  await page.stack.open('test/sheets/above')
  await page.settle()
  expect([page.text().includes('正在输入'), layers.length]).toEqual([false, 0])
  await page.stack.back()
  await page.settle()
  expect([page.text().includes('正在输入'), layers.length, open.value]).toEqual([true, 1, true])
})
