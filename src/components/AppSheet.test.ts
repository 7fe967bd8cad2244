import { afterEach, expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { definePages, dialogs, registerPages, withLoading } from '@/platform'
import { layers } from '@/platform/pages/layers'
import { openPage } from '#test/openPage'
import AppSheet from './AppSheet.vue'
import LongText from './LongText.vue'

const open = ref(true)
const firm = ref(false)
const remark = ref('')
const withSheet = defineComponent(
  () => () =>
    h('div', [
      h('input', { placeholder: '搜索' }),
      h(
        AppSheet,
        { open: open.value, 'onUpdate:open': (now: boolean) => (open.value = now), title: '数量', firm: firm.value },
        () => [
          h('p', '正在输入'),
          ...['抬头', '税号'].map((label) => h('input', { 'aria-label': label })),
          h(LongText, { modelValue: remark.value, 'aria-label': '备注' }),
        ],
      ),
    ]),
)
registerPages(
  definePages('test/sheets', {
    list: { load: async () => ({ default: withSheet }) },
    above: { load: async () => ({ default: defineComponent(() => () => '上面的页面') }) },
  }),
)
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
/** Types as a user does, focusing the field first. */
async function write(field: string, text: string) {
  page.find(field).focus()
  await page.type(field, text)
}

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

test('a sheet and the dialog above it hold the focus and return it, and Esc closes only the upper one', async () => {
  const settled = () => new Promise((resolve) => setTimeout(resolve, 20))
  const inFocus = () =>
    document.activeElement?.getAttribute('role') ?? document.activeElement?.getAttribute('placeholder')
  const escape = () =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  open.value = false
  page = await openPage('test/sheets/list')
  const search = page.find('搜索')
  search.focus()
  open.value = true
  await settled()
  expect(inFocus()).toBe('dialog')
  search.focus()
  await settled()
  expect(inFocus()).toBe('dialog')

  const answer = dialogs.confirm('清空？')
  await settled()
  expect(inFocus()).toBe('alertdialog')
  escape()
  expect(await answer).toBe(false)
  await settled()
  expect([open.value, inFocus()]).toEqual([true, 'dialog'])
  escape()
  await settled()
  expect([open.value, inFocus()]).toEqual([false, '搜索'])
})

test('closing a sheet asks the user first when a long text in it was changed', async () => {
  open.value = true
  remark.value = '小心轻放'
  page = await openPage('test/sheets/list')
  await write('备注', '小心轻放，周五前送到')
  await page.tap('关闭', '继续编辑')
  expect(open.value).toBe(true)
  await page.tap('关闭', '不保存退出')
  expect(open.value).toBe(false)

  open.value = true
  await page.settle()
  await write('备注', '小心轻放，')
  await write('备注', '小心轻放')
  await page.tap('关闭')
  expect(open.value).toBe(false)
})

test('closing a `firm` sheet asks first when several short fields are filled, but not for one', async () => {
  open.value = firm.value = true
  page = await openPage('test/sheets/list')
  await write('抬头', '晨光贸易有限公司')
  await write('税号', '91310000MA1K3XYZ07')
  await page.tap('关闭', '继续编辑')
  expect(open.value).toBe(true)
  await write('抬头', '')
  await page.tap('关闭')
  expect(open.value).toBe(false)
})

test('Enter presses no button and sends no form while the loading mask is shown', async () => {
  open.value = true
  page = await openPage('test/sheets/list')
  const press = (key: string) =>
    [page.find('关闭'), page.find('抬头')].map((target) => {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
      target.dispatchEvent(event)
      return event.defaultPrevented
    })
  expect(press('Enter')).toEqual([false, false])
  await withLoading('保存中', async () => {
    await page.settle()
    expect(press('Enter')).toEqual([true, true])
    expect(press(' ')).toEqual([true, false])
  })
})
