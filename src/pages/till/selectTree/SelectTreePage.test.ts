import { afterEach, expect, test } from 'vitest'
import '@/components'
import { definePages, registerPages } from '@/platform'
import { openPage, refused, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import type { TreeSelectRequest } from '@/select'

const service = 'OuManagement/GetTreeWithOuType'
const tree = [
  { id: 1, ouName: '总部', ouCode: 'A', children: [{ id: 2, ouName: '华东', children: [{ id: 3, ouName: '杭州' }] }] },
  { id: 4, ouName: '电商' },
]
const setting: TreeSelectRequest = {
  title: '选组织',
  key: 'outOu',
  type: 'get',
  url: `https://erp.test/basicdata/api/services/app/${service}`,
  params: { ouType: 2 },
  queryKey: 'ouName',
  label: 'ouName',
  value: 'id',
  childrenKey: 'children',
  multiple: false,
  placeholderText: '搜索组织',
  buttonText: '保存',
}
registerPages(definePages('test', { opener: { load: async () => ({ default: { render: () => '' } }) } }))

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

async function open(
  changed: Partial<TreeSelectRequest> = {},
  replies: Replies = { [service]: tree },
  name = 'selectTree',
) {
  page = await openPage('test/opener', { storage: { selectSetting: { ...setting, ...changed } }, replies })
  await page.stack.open(`pages/mobilePOS/base/selectTree/${name}`)
  await page.settle()
}
const answer = () => storage.get('selectResult')
const ids = () => (answer()!.data as { key: number }[]).map(({ key }) => key)
async function search(text: string) {
  await page.type('搜索组织', text)
  page
    .find('搜索组织')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await page.settle()
}

test('tapping a node chooses just that node, and expanding one chooses nothing', async () => {
  await open()
  expect(page.sent(service)).toEqual([{ ouType: '2' }])
  await page.tap('展开总部')
  expect(answer()).toBeUndefined()
  await page.tap('华东')
  expect(answer()).toEqual({ key: 'outOu', data: { key: 2, name: '华东', source: tree[0].children![0] } })
  expect(page.stack.top?.route).toBe('test/opener')
})

test('a tree with a single root opens with the root expanded', async () => {
  await open({}, { [service]: tree.slice(0, 1) })
  expect(page.text()).toContain('华东')
  expect(page.text()).not.toContain('杭州')
})

test('when only leaves can be chosen, tapping a node above them expands it', async () => {
  await open({ onlyLeaves: true })
  await page.tap('总部', '华东')
  expect(answer()).toBeUndefined()
  await page.tap('杭州')
  expect(answer()).toMatchObject({ data: { key: 3 } })
})

test('ticking a node also ticks those below it, and each can be unticked again', async () => {
  await open({ multiple: true })
  await page.tap('展开总部', '总部', '华东', '电商', '保存')
  expect(answer()!.data).toEqual([
    { key: 1, name: '总部', source: { id: 1, ouName: '总部', ouCode: 'A' } },
    { key: 4, name: '电商', source: tree[1] },
  ])
})

test('a search in a tree shows the path to each match, and keeps what was ticked', async () => {
  await open({ multiple: true })
  await page.tap('电商')
  await search(' 杭州 ')
  expect(page.text()).toMatch(/总部.*华东.*杭州/)
  expect(page.text()).not.toContain('电商')
  await page.tap('选择全部', '保存')
  expect(ids()).toEqual([4, 3])
})

test.each([[5], [undefined]])(
  'a paged list is searched by its service, and "all" first loads the rest (total: %s)',
  async (totalCount) => {
    const shops = Array.from({ length: 5 }, (_, index) => ({ id: index, shopName: `${index} 店` }))
    const paged = ({ fields }: Sent) => ({
      items: shops.slice(fields.SkipCount as number, (fields.SkipCount as number) + 2),
      totalCount,
    })
    await open(
      {
        type: 'post',
        params: { SearchKey: '', SkipCount: 0, MaxResultCount: 2 },
        queryKey: 'SearchKey',
        label: 'shopName',
        childrenKey: '',
        multiple: true,
      },
      { [service]: paged },
    )
    await search('店')
    await page.tap('选择全部')
    await page.tap('保存')
    expect(page.sent(service).map(({ SearchKey, SkipCount }) => [SearchKey, SkipCount])).toEqual([
      ['', 0],
      ['店', 0],
      ['店', 2],
      ['店', 4],
    ])
    expect(ids()).toEqual([0, 1, 2, 3, 4])
  },
)

test("a row that was ticked before stays ticked even if it isn't loaded yet", async () => {
  const paged = ({ fields }: Sent) => ({ items: [tree[fields.SkipCount as number]], totalCount: 2 })
  await open({ params: { SkipCount: 0, MaxResultCount: 1 }, multiple: true, ticked: [4] }, { [service]: paged })
  await page.tap('总部', '保存')
  expect(ids()).toContain(4)
})

test('"all" waits for a running search, and then ticks only what it finds', async () => {
  const shops = [
    { id: 1, shopName: '一店' },
    { id: 2, shopName: '二店' },
  ]
  let found = (_rows: unknown) => {}
  await open(
    {
      type: 'post',
      params: { SearchKey: '' },
      queryKey: 'SearchKey',
      label: 'shopName',
      childrenKey: '',
      multiple: true,
    },
    { [service]: shops },
  )
  page.replies[service] = () => new Promise((resolve) => (found = resolve))
  await search('二')
  await page.tap('选择全部')
  found([shops[1]])
  await page.settle()
  await page.tap('保存')
  expect(ids()).toEqual([2])
})

test('a failed load can be repeated, and leaving the page chooses nothing', async () => {
  const replies: Replies = { [service]: refused('请稍后再试') }
  await open({ queryKey: '' }, replies)
  expect(page.text()).toContain('请稍后再试')
  page.replies[service] = tree
  await page.tap('重试')
  expect(page.text()).toContain('总部')
  expect(() => page.find('搜索组织')).toThrow()
  await page.tap('返回')
  expect([answer(), page.stack.top?.route]).toEqual([undefined, 'test/opener'])
})

test("the selectTreeInfo page shows its own texts instead of the opener's", async () => {
  await open({ multiple: true, buttonTextAll: '全要' }, undefined, 'selectTreeInfo')
  expect(page.text()).toContain('选择全部')
  expect(page.find('搜索名称')).toBeTruthy()
})
