import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { useTyped } from '@/changes'
import { definePages, device, pages, registerPages } from '@/platform'
import { startScanInputs } from '@/scan'
import { openPage, type Sent } from '#test/openPage'
import type { ListKind } from './kind'
import ListFrame from './ListFrame.vue'
import { useList } from './useList'

interface Bill {
  id: number
  state: number
}
const bills: Bill[] = [1, 2, 3, 4, 5].map((id) => ({ id, state: id < 4 ? 1 : 2 }))
const kind: ListKind<{ state: number; code: string; day: string }, Bill> = {
  service: 'basicPort',
  url: 'Test/GetPage',
  query: () => ({ state: 0, code: '', day: '' }),
  tabs: [
    { text: ['draft', '草稿'], fields: { state: 1 } },
    { text: ['sent', '已送审'], fields: { state: 2 } },
    { text: ['gone', '已作废'], fields: { state: 3 } },
  ],
  period: {
    offers: ['today', 'yesterday'],
    first: 'today',
    fields: (_days, chosen) => ({ day: chosen as string }),
  },
  search: [{ field: 'code', text: ['code', '单号'] }],
  detail: (id) => `records/bill?id=${id}`,
  add: { ways: () => [] },
}
const found = ({ fields: { state, code } }: Sent) => {
  const items = bills.filter((bill) => bill.state === state && (!code || code === String(bill.id)))
  return { items, totalCount: items.length }
}

const list = defineComponent(() => {
  const own = useList(kind)
  return () => h(ListFrame as never, { list: own }, { card: ({ row }: { row: Bill }) => `第${row.id}张` })
})
/** What somebody has typed into the open bill. */
const typed = ref('')
const bill = defineComponent(() => {
  useTyped({ about: 'address', held: () => typed.value || undefined })
  return () => '单据'
})
beforeAll(() =>
  registerPages(
    definePages('records', {
      list: { load: async () => ({ default: list }) },
      bill: { load: async () => ({ default: bill }) },
    }),
  ),
)

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  device.isPad = true
  typed.value = ''
  page = await openPage('records/list', {
    storage: {
      fastConfig: { outOuId: 3, isCachingData: true, cachedDataKey: 'bill' },
      selectSetting: { key: 'goods', multiple: true, options: [{ id: 1, name: '上衣' }], rightProp: 'name' },
    },
    replies: { 'Test/GetPage': found, 'SkuManagement/ScanCode': { skuId: 1, productName: '上衣' } },
  })
})
afterEach(() => {
  page.close()
  device.isPad = false
})
const right = () => pages.root.top!.panes.get('right')!
const beside = () =>
  right()
    .pages.map(({ address }) => address.replace(/^.*[=/]/, ''))
    .join()
/** Taps a tab, some days or a card, or searches for a number. */
async function go(...steps: string[]) {
  for (const step of steps) {
    if (/^\d+$/.test(step)) await page.type('单号', step)
    await page.tap(/^\d+$/.test(step) ? '搜索' : step)
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
}

test.each([
  ['a list begins with its first record', [], '1'],
  ['so does another tab', ['已送审'], '4'],
  ['an empty tab begins a new record', ['已作废'], '0'],
  ['other days change nothing', ['第3张', '昨日'], '3'],
  ['a search opens what it finds', ['第3张', '2'], '2'],
  ['a search that finds nothing changes nothing', ['第3张', '9'], '3'],
  ['nor does its end', ['第3张', '9', '清空'], '3'],
  ['nor does it under another tab', ['第3张', '9', '已送审', '清空'], '3'],
  ['what was found stays when the search ends', ['2', '清空'], '2'],
  ['what is found under another tab opens', ['第3张', '4', '已送审'], '4'],
  ['after a search tabs open their first record again', ['9', '清空', '已送审'], '4'],
])('the record that is open beside a list on a tablet: %s', async (_what, steps, expected) => {
  await go(...steps)
  expect(beside()).toBe(expected)
})

test.each([
  ['another tab leaves it alone', ['已送审'], false],
  ['so does an empty one', ['已作废'], false],
  ['another record asks', ['第3张'], true],
  ['a search that finds one asks', ['3'], true],
  ['also under another tab', ['4', '已送审'], true],
  ['a search that finds nothing doesn’t', ['9', '清空'], false],
])('unsaved input in the record beside a list: %s', async (_what, steps, asks) => {
  await go('第2张')
  typed.value = '急'
  await go(...steps)
  expect([beside(), page.text().includes('数据未保存')]).toEqual(['2', asks])
})

startScanInputs()
test.each([
  ['ticked goods', 'pages/inv/select/select', () => page.tap('上衣')],
  [
    'scanned goods',
    'pages/inv/offlineScan/offlineScan',
    () => window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '6901' } })),
  ],
])('another tab of the list doesn’t close the page with %s that no bill has yet', async (_what, address, choose) => {
  await right().open(address)
  await page.settle()
  await choose()
  await vi.waitFor(() => page.find('上衣'))
  await go('已送审')
  expect(right().top!.address).toBe(address)
})

test('a search opens the record it finds, even after a reload with a select page over the list', async () => {
  const panes = { left: [{ address: 'pages/inv/select/select' }], right: [{ address: 'records/bill?id=1' }] }
  await pages.root.restore([{ address: 'records/list', panes }])
  await vi.waitFor(() => expect(page.sent('Test/GetPage')).toHaveLength(2))
  await page.settle()
  pages.root.top!.panes.get('left')!.clear()
  await page.settle()
  await go('2')
  expect(beside()).toBe('2')
})

test('a page above a list stays on top after a reload in a larger window', async () => {
  await pages.root.restore([{ address: 'records/list' }, { address: 'records/bill?id=3' }])
  await vi.waitFor(() => expect(page.sent('Test/GetPage')).toHaveLength(2))
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(pages.root.top!.address).toBe('records/bill?id=3')
})
