import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { definePages, registerPages } from '@/platform'
import { openPage } from '#test/openPage'
import { RecordPage, useRecordCopy, type RecordRow } from '@/records'
import './SelectTreePage.vue'
import '@/select/SelectPage.vue'

const record = { shopId: 2, shopName: '解放路店', level: 'A', levelName: '旗舰', ouId: 22, ouName: '上海' }
type Fields = typeof record
const listed = { key: '', type: 'get', url: 'https://test/api/services/app/Shop/Get' } as const
const places = [{ id: 1, name: '华东', below: [{ id: 22, name: '上海' }] }]
const rows: RecordRow<Fields>[] = [
  {
    kind: 'pick',
    label: ['shop', '店铺'],
    field: 'shopId',
    name: 'shopName',
    request: () => ({ ...listed, queryKey: 'key', rightProp: 'shopName' }),
    take: ({ id, shopName }) => ({ shopId: Number(id), shopName: String(shopName) }),
  },
  {
    kind: 'pick',
    label: ['level', '等级'],
    field: 'level',
    name: 'levelName',
    request: () => ({
      key: '',
      options: [
        { id: 'A', name: '旗舰' },
        { id: 'B', name: '标准' },
      ],
      rightProp: 'name',
    }),
    take: ({ id, name }) => ({ level: String(id), levelName: String(name), shopId: 0, shopName: '' }),
  },
  {
    kind: 'pick',
    label: ['place', '地区'],
    field: 'ouId',
    name: 'ouName',
    isRequired: () => true,
    request: () => ({
      ...{ key: '', title: '地区', type: 'get', url: 'https://test/api/services/app/Place/Get', multiple: false },
      ...{ label: 'name', value: 'id', childrenKey: 'below' },
    }),
    // Another page writes the number as a text.
    take: ({ key, name }) => ({ ouId: String(key) as never, ouName: String(name), shopId: 0, shopName: '' }),
  },
]
const answer = vi.fn()
const form = defineComponent(() => {
  const { form, confirm } = useRecordCopy({ record: { ...record }, rows, isEditable: true, answer })
  return () => h(RecordPage as never, { form, onConfirm: confirm })
})
registerPages(definePages('pages/choiceTest', { choices: { load: () => Promise.resolve({ default: form }) } }))

const replies = {
  'Shop/Get': [
    { id: 1, shopName: '人民路店' },
    { id: 2, shopName: '解放路店' },
  ],
  'Place/Get': places,
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  answer.mockReset()
})
const marked = () =>
  [...document.querySelectorAll('[aria-checked=true], [aria-pressed=true], [aria-current=true]')].map((row) =>
    row.textContent.trim(),
  )

test('page, sheet and tree choosers mark the current choice, and optional choices can be cleared', async () => {
  page = await openPage('pages/choiceTest/choices', { replies })
  await page.tap('店铺')
  expect(marked()).toEqual(['解放路店'])
  await page.tap('清除', '等级')
  expect(marked()).toEqual(['旗舰'])
  await page.tap('清除', '地区')
  expect([marked(), page.text().includes('清除')]).toEqual([['上海'], false])
  await page.tap('上海', '确定')
  expect(answer).toHaveBeenCalledWith({ shopId: 0, shopName: '', level: '', levelName: '' }, expect.anything())
})

test('choosing the current value again keeps dependent fields, and leaves nothing to save', async () => {
  page = await openPage('pages/choiceTest/choices', { replies })
  await page.tap('等级', '旗舰', '地区', '上海')
  page.find('解放路店')
  await page.tap('确定')
  expect(answer).not.toHaveBeenCalled()
})
