import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { setAppLanguage, translateUsualWords } from '@/api'
import { definePages, registerPages } from '@/platform'
import { noConnection, openPage } from '#test/openPage'
import { RecordPage, factsOfRows, phoneRow, useRecordCopy, type RecordRow } from '.'
import { emptied } from './rows'

test.each([
  ['a number', 7, {}, 0],
  ['a number that may also be 0', 7, { takesZero: true }, 0],
  ['a code', 'A7', {}, ''],
])('a cleared choice leaves an empty value of its own type: %s', (_case, gradeId, rules, left) => {
  const row = { kind: 'pick', label: ['grade', '等级'], field: 'gradeId', name: 'grade', ...rules }
  const record = { gradeId, grade: '一级' }
  expect(emptied(row as RecordRow<object> & { kind: 'pick' }, record)).toEqual({ gradeId: left, grade: '' })
})

const shop = { priceMode: '11', nature: 0, natureName: '自营', mobile: '', moblieAreaCode: '' }
const rows: RecordRow<typeof shop>[] = [
  {
    kind: 'choice',
    label: ['priceMode', '价格方式'],
    field: 'priceMode',
    choices: [
      { value: 11, text: ['wholePrice', '批发价'] },
      { value: 12, text: ['retailPrice', '零售价'] },
    ],
  },
  {
    kind: 'pick',
    label: ['nature', '性质'],
    field: 'nature',
    name: 'natureName',
    request: () => undefined,
    take: () => ({}),
  },
  phoneRow('mobile'),
]
const form = defineComponent(() => {
  const { form } = useRecordCopy({ record: { ...shop }, rows, isEditable: true, answer: () => {} })
  return () => h(RecordPage as never, { form })
})
registerPages(definePages('pages/rowsTest', { shop: { load: () => Promise.resolve({ default: form }) } }))
let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => {
  setAppLanguage('zh-Hans')
  page?.close()
})

test('a choice is marked and named though its service writes the number as a text', async () => {
  expect(factsOfRows(rows, shop, (_key, text) => text)[0].text).toBe('批发价')
  page = await openPage('pages/rowsTest/shop')
  expect(page.find('批发价').closest('button')!.getAttribute('aria-selected')).toBe('true')
})

test("the app's own names of a choice follow the user's language", async () => {
  translateUsualWords()
  page = await openPage('pages/rowsTest/shop')
  page.find('自营')
  setAppLanguage('en')
  await vi.waitFor(() => page!.find('Company-owned'))
})

test('countries that failed to load are requested again by a tap on the number', async () => {
  page = await openPage('pages/rowsTest/shop', { replies: { 'BasCountryCodeList/GetAll': noConnection() } })
  await page.tap('国家/地区')
  expect(page.text()).not.toContain('没有找到')
  page.replies['BasCountryCodeList/GetAll'] = [{ codeValue: '852', countryAndCodeValue: '中国香港 +852' }]
  await page.tap('国家/地区', '中国香港 +852')
  page.find('+852')
})
