import { afterEach, expect, test, vi } from 'vitest'
import { openPage, plain, refused } from '#test/openPage'
import { device } from '@/platform'
import './GoodsList.vue'

const service = 'ProductManagement'
const rows = [
  { id: 1, ouId: 3, productCode: 'QH1', productName: '亚麻衬衫', status: true, mainPicture: 'goods/1.svg' },
  { id: 2, ouId: 3, productCode: 'QH2', productName: '连帽卫衣', status: false },
]
let page: Awaited<ReturnType<typeof openPage>>
async function open() {
  device.isPad = false
  page = await openPage('pages/BasicData/BasicMoudle/goodsData/goodsDataList', {
    replies: {
      [`${service}/GetListByCondition`]: { items: rows, totalCount: 2 },
      [`${service}/AuditCheck`]: null,
      [`${service}/UnAuditCheck`]: null,
      [`${service}/BatchDelete`]: null,
      'CategoryManagement/GetCategoryTree': plain([{ id: 4, categoryName: '上衣', childNodes: [] }]),
      'BrandManagement/GetAllForSelect': { items: [{ id: 6, brandName: '青禾', brandCode: 'QH' }], totalCount: 1 },
    },
  })
}
const asked = () => page.sent(`${service}/GetListByCondition`).at(-1)
/** Taps the last button with this name, which is the one in the dialog. */
const confirm = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button')]
    .filter(({ textContent }) => textContent?.trim() === name)
    .at(-1)!
    .click()
afterEach(() => page.close())

test('category and brand narrow the list of goods, and the names of the choices aren’t sent', async () => {
  await open()
  expect(asked()).toEqual({
    searchKey: '',
    OuIdList: [3],
    isContansMainPicture: true,
    productCode: '',
    productName: '',
    sorting: '',
    SkipCount: 0,
    MaxResultCount: 20,
  })
  await page.tap('筛选', '类目', '上衣', '品牌', '青禾', '确定')
  expect(asked()).toMatchObject({ categoryId: 4, brandId: 6 })
  expect(asked()).not.toHaveProperty('brandName')
})

test.each([
  ['启用', ['连帽卫衣'], 'AuditCheck', [2], '启用成功'],
  ['停用', ['亚麻衬衫'], 'UnAuditCheck', [1], '停用成功'],
  ['启用', ['连帽卫衣', '亚麻衬衫'], 'AuditCheck', undefined, '所选数据已有启用数据'],
  ['停用', ['连帽卫衣', '亚麻衬衫'], 'UnAuditCheck', undefined, '所选数据已有停用用数据'],
  ['启用', [], 'AuditCheck', undefined, '请选择数据'],
])(
  'the step %s with the goods %j ticked is sent only if all of them need it',
  async (step, names, method, ids, message) => {
    await open()
    await page.tap('更多', '编辑', ...names)
    confirm(step)
    await page.settle()
    if (ids) confirm(`${step} (${ids.length})`)
    await vi.waitFor(() => expect(page.text()).toContain(message))
    expect(page.requests.filter(({ name }) => name === `${service}/${method}`).map(({ body }) => body)).toEqual(
      ids ? [ids.map((id) => ({ id, ouId: 3 }))] : [],
    )
  },
)

test('goods that can not be deleted stay ticked', async () => {
  await open()
  page.replies[`${service}/BatchDelete`] = refused('亚麻衬衫还有库存，不能删除')
  await page.tap('更多', '编辑', '亚麻衬衫', '删除 (1)')
  confirm('删除 (1)')
  await vi.waitFor(() => expect(page.text()).toContain('还有库存'))
  expect(page.text()).toContain('删除 (1)')
})
