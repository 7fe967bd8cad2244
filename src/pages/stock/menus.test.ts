import { afterEach, expect, test, vi } from 'vitest'
import type { ModuleNode } from '@/components/moduleTree'
import { definePages, registerPages } from '@/platform'
import { openPage, plain, refused } from '#test/openPage'
import { storage } from '#test/storage'
import { nameOf, type MenuModule } from './useMenus'

registerPages(
  definePages('test/bills', {
    out: { load: async () => ({ default: {} }), moduleCode: 'outForShopTools' },
    requests: { load: async () => ({ default: {} }), moduleCode: { plain: '', needs: 'Value=listOfRequirements' } },
  }),
)

const node = (moduleCode: string, moduleName: string, childNodes: ModuleNode[] = []) =>
  ({
    id: moduleName.length * 100 + moduleCode.length,
    moduleCode,
    moduleName,
    url: moduleCode,
    systemId: 22,
    status: true,
    seq: 1,
    childNodes,
  }) as ModuleNode
const tree = [
  node('ShopTools', '店务', [
    node('apply', '申请', [node('needs', '要货单'), node('future', '未来单')]),
    // Its url decides which page it opens, not its code.
    node('out', '出库', [{ ...node('transfersOut', '调拨出库单'), url: 'outForShopTools' }]),
    node('stock', '库存', [node('nothing', '还没有的单')]),
  ]),
]
const replies = {
  'ModuleManagement/GetModulesTree': plain(tree),
  'HomeManagement/GetCommonFunctions': { basHomePluginDtos: [{ pluginCode: 'needs' }, { pluginCode: 'nothing' }] },
  'MsgBillconfig/GetBillMsgPageList': { items: [{ billName: '调拨出库单' }, { billName: '调拨出库单' }] },
  'HomeManagement/UpdateCommonFunctions': null,
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('the stock home shows only functions that have a page, with their number of messages', async () => {
  page = await openPage('pages/inv/index/index', { replies })
  const text = page.text()
  expect([text.includes('调拨出库单'), text.includes('未来单'), text.includes('还没有的单')]).toEqual([
    true,
    false,
    false,
  ])
  expect(page.find('2').closest('button')!.textContent).toContain('调拨出库单')
  await page.tap('我的')
  expect([page.text().includes('数据同步'), page.text().includes('调拨出库单')]).toEqual([true, false])
  await page.tap('首页', '要货单')
  expect(page.stack.top?.address).toBe('test/bills/requests?Value=listOfRequirements')
})

test("the stock home doesn't say that there are no favourites before it has loaded them", async () => {
  let arrive = () => {}
  const late = new Promise<object>((resolve) => (arrive = () => resolve({ basHomePluginDtos: [] })))
  page = await openPage('pages/inv/index/index', {
    replies: { ...replies, 'HomeManagement/GetCommonFunctions': () => late },
  })
  expect(page.text()).not.toContain('还没有常用功能')
  arrive()
  await vi.waitFor(() => page.find('还没有常用功能'))
})

test('the editor saves all favourites, also those without a page, and stays open if saving fails', async () => {
  page = await openPage('pages/inv/index/index', {
    replies: { ...replies, 'HomeManagement/UpdateCommonFunctions': refused('稍后再试') },
  })
  await page.tap('编辑', '出库')
  expect(page.text()).not.toContain('库存')
  await page.tap('调拨出库单')
  await page.tap('完成')
  expect(page.stack.top?.route).toBe('pages/inv/editCommonFunctions/editCommonFunctions')

  page.replies['HomeManagement/UpdateCommonFunctions'] = null
  await page.tap('完成')
  const sent = page.requests.filter((request) => request.name === 'HomeManagement/UpdateCommonFunctions').at(-1)?.body
  expect(sent).toMatchObject([
    { blockId: 4, pluginCode: 'needs' },
    { pluginCode: 'transfersOut', pluginName: '调拨出库单' },
    { pluginCode: 'nothing' },
  ])
  expect(page.stack.top?.route).toBe('pages/inv/index/index')
  expect(storage.get('isIndexLoad')).toBeUndefined()
})

test.each([
  ['allFunctions/allFunctions', '要货单'],
  ['editCommonFunctions/editCommonFunctions', '申请'],
])('%s shows the functions when it is opened directly by its address', async (address, shown) => {
  page = await openPage(`pages/inv/${address}`, { replies })
  await vi.waitFor(() => page.find(shown))
})

test.each([
  ['outForShopTools', 'Transfers out'],
  ['', 'Transfer'],
])('the name of a function with the url "%s" is "%s"', (url, name) => {
  const texts: Record<string, string> = { outForShopTools: 'Transfers out', transfersOut: 'Transfer' }
  const out = { ...node('transfersOut', '调拨出库单'), url, isStart: true }
  expect(nameOf(out as MenuModule, (key, text) => texts[key] ?? text)).toBe(name)
})
