import { afterEach, expect, test, vi } from 'vitest'
import { shownToast } from '@/platform'
import { noConnection, officeUser, openPage, storeUser, type Replies, type Sent } from '#test/openPage'
// Imported here, so that loading it doesn't count towards the first test's timeout.
import './CodesPage.vue'

const code = (id: number, more = {}) => ({
  id,
  ouId: 3,
  ouName: '示范零售',
  productUniqueCode: `U${id}`,
  inventoryStatus: 2,
  barCode: '6901',
  productName: '大衣',
  productCode: 'P1',
  spec: '黑 / M',
  stockName: '中心仓',
  ...more,
})
const replies: Replies = {
  'UniqueCodeManager/GetAll': { items: [code(1), code(2), code(3, { ouId: 31, ouName: '华东公司' })], totalCount: 3 },
  'UniqueCodeManager/UpdateStatus': null,
  'UniqueCodeManager/UpdateStock': null,
  'ModuleManagement/GetButtonPermission': {},
  'StockManagement/GetAllForSelect': { items: [{ id: 22, stockName: '解放路店仓', stockCode: 'CK22' }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async ({ user = officeUser, ...more }: Parameters<typeof openPage>[1] = {}) =>
  (page = await openPage('pages/inv/onlyCode/onlyCode', {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' } },
    ...more,
    replies: { ...replies, ...more.replies },
  }))
async function tick(...places: number[]) {
  for (const place of places) {
    document.querySelectorAll<HTMLInputElement>('.list-tick input')[place].click()
    await page.settle()
  }
}
afterEach(() => page.close())

test('ticked codes change after a confirmation, and their rows update without a reload', async () => {
  await open()
  await tick(0, 1)
  await page.tap('改为出仓')
  expect(page.text()).toContain('唯一码状态改为【出仓】, 是否继续？')
  await page.tap('确定')
  // A user who wants to write off a broken piece might think that this has done it.
  expect(shownToast.now?.text).toBe('更改库存状态成功，库存数量没有变')
  expect(page.requests.find(({ name }) => name === 'UniqueCodeManager/UpdateStatus')).toMatchObject({
    method: 'PUT',
    body: [
      { id: 1, ouId: 3, inventoryStatus: 3 },
      { id: 2, ouId: 3, inventoryStatus: 3 },
    ],
  })
  expect([page.sent('UniqueCodeManager/GetAll').length, page.text().match(/U\d 出仓/g)?.length]).toEqual([1, 2])
  await tick(0)
  await page.tap('改仓库')
  // On a tablet the choice opens in its own half.
  await vi.waitFor(() => page.find('解放路店仓'))
  await page.tap('解放路店仓')
  expect(page.sent('StockManagement/GetAllForSelect')).toMatchObject([{ OuId: 3 }])
  expect(page.sent('UniqueCodeManager/UpdateStock')).toEqual([{ ids: [1], stockId: 22 }])
  expect(page.text()).toContain('解放路店仓')
})

test('全选 selects all codes that were found, not only the visible ones, also after a lost answer', async () => {
  const all = Array.from({ length: 250 }, (_, index) => code(index + 1))
  const part = ({ fields: { skipCount, maxResultCount } }: Sent) =>
    all.slice(Number(skipCount), Number(skipCount) + Number(maxResultCount))
  await open({
    replies: {
      'UniqueCodeManager/GetAll': (sent: Sent) => ({ items: part(sent), totalCount: all.length }),
      'UniqueCodeManager/UpdateStatus': noConnection(),
    },
  })
  await page.tap('全选')
  expect(page.text()).toContain('唯一码档案 · 250')
  await page.tap('改为出仓', '确定')
  expect(page.requests.find(({ name }) => name === 'UniqueCodeManager/UpdateStatus')?.body).toHaveLength(250)
  await vi.waitFor(() => expect(page.text()).toContain('唯一码档案 · 250'))
})

test("codes of two organisations don't change together, and a new search unticks all", async () => {
  await open()
  await tick(0, 2)
  await page.tap('改为出仓')
  expect(page.text()).toContain('属于不同组织')
  await page.type('唯一码', 'U')
  await page.tap('搜索')
  expect([...document.querySelectorAll<HTMLInputElement>('.list-tick input')].some(({ checked }) => checked)).toBe(
    false,
  )
})

test("an unanswered change reloads the codes, and a user without the right can't change any", async () => {
  await open({ replies: { 'UniqueCodeManager/UpdateStatus': noConnection() } })
  await tick(0)
  await page.tap('改为出仓', '确定')
  expect(page.sent('UniqueCodeManager/GetAll')).toHaveLength(2)
  page.close()
  await open({ user: storeUser, replies: { 'ModuleManagement/GetButtonPermission': { Update: false } } })
  expect(page.sent('UniqueCodeManager/GetAll')).toMatchObject([{ ouIds: [3], stockIds: [21] }])
  expect(page.text()).not.toContain('改为出仓')
})
