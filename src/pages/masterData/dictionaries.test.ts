import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, refused, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import '@/masterData'
import { device } from '@/platform'

const found = (row: object) => ({ items: [row], totalCount: 1 })
const usual: Replies = {
  'BrandManagement/GetListByCondition': found({ id: 1, brandCode: 'QH', brandName: '青禾', status: 1, remark: '' }),
  'BrandManagement/CUDAggregate': null,
  'BrandManagement/BatchDelete': null,
  'CategoryManagement/GetListByCondition': found({
    id: 2,
    categoryCode: 'TOP',
    categoryName: '上衣',
    categoryParentid: 13,
    categoryParentName: '男装',
    status: 1,
  }),
  'CategoryManagement/Create': null,
  'CategoryManagement/Update': null,
  'PropertyValueManagement/GetPropertyId': found({
    id: 3,
    propertyValueCode: 'C',
    propertyValueName: '春季',
    seq: 1,
    status: 1,
    propertyId: 9,
  }),
  'PropertyValueManagement/CUDAggregate': null,
  'SpecManagement/GetSpecTree': plain([{ id: 0, children: [{ id: 5, specName: '颜色', specCode: 'Color' }] }]),
  'SpecValueManagement/GetSpecId': found({
    id: 4,
    specValueCode: 'B',
    specValueName: '黑色',
    seq: 1,
    status: 1,
    specId: 5,
  }),
  'SpecValueManagement/CUDAggregate': null,
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Delete: true },
}
const pages = {
  brands: 'goodsBrand/goodsBrand',
  values: 'goodsPropertys/propertysItem?PropertyId=9&PropertyName=季节',
  specValues: 'goodsPropertys/specValue',
  categories: 'goodsCategory/categorysItem?CategoryId=12&CategoryName=女装&categoryParentid=13&categoryParentName=男装',
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(name: keyof typeof pages, replies: Replies = {}, left = {}) {
  device.isPad = false
  page = await openPage(`pages/BasicData/BasicMoudle/${pages[name]}`, {
    replies: { ...usual, ...replies },
    storage: left,
  })
}
async function add(name: string, code: string) {
  await page.tap('新增')
  await page.type('名称', name)
  await page.type('编码', code)
  await page.tap('保存')
}
async function rename(from: string, to: string) {
  await page.tap(from)
  await page.type('名称', to)
  await page.tap('保存')
}
const lists = (createList: object[], updateList: object[]) => ({ createList, updateList, deleteList: [] })
afterEach(() => page.close())

test('each dictionary asks for its own entries', async () => {
  const asked = {
    brands: ['BrandManagement/GetListByCondition', { routeName: 'commodityBrand', MaxResultCount: '20' }],
    categories: ['CategoryManagement/GetListByCondition', { CategoryId: '12' }],
    values: ['PropertyValueManagement/GetPropertyId', { DataType: '0', PropertyId: '9' }],
    specValues: ['SpecValueManagement/GetSpecId', { SpecId: '0', MaxResultCount: '30' }],
  } as const
  for (const [name, [method, query]] of Object.entries(asked)) {
    await open(name as keyof typeof pages)
    expect(page.sent(method)).toMatchObject([{ ...query, searchKey: '', sorting: '', SkipCount: '0' }])
    page.close()
  }
  await open('brands')
})

test('a new property value without a sequence number gets 0, and goes to the open property', async () => {
  await open('values')
  await add('夏季', 'X')
  expect(page.sent('PropertyValueManagement/CUDAggregate')).toEqual([
    lists(
      [{ id: 0, propertyValueCode: 'X', propertyValueName: '夏季', seq: 0, status: 0, remark: '', propertyId: 9 }],
      [],
    ),
  ])
  expect(page.text()).toContain('更新成功')
})

test('a new category goes below the one whose list is open, and a changed one keeps its parent', async () => {
  await open('categories')
  await add('连衣裙', 'DRESS')
  expect(page.sent('CategoryManagement/Create')).toMatchObject([
    { id: 0, categoryCode: 'DRESS', categoryParentid: 12, status: 1 },
  ])
  await rename('上衣', '上装')
  expect(page.sent('CategoryManagement/Update')).toMatchObject([{ id: 2, categoryName: '上装', categoryParentid: 13 }])
})

test('a category can be moved below one that has others already', async () => {
  const women = { id: 12, categoryName: '女装', childNodes: [{ id: 14, categoryName: '裙子', childNodes: [] }] }
  await open('categories', {
    'CategoryManagement/GetCategoryTree': plain([{ id: 0, categoryName: '全部商品', childNodes: [women] }]),
  })
  await page.tap('上衣', '上级类目', '女装')
  await page.tap('保存')
  expect(page.sent('CategoryManagement/Update')).toMatchObject([{ id: 2, categoryParentid: 12 }])
})

test('a brand that a colleague has disabled meanwhile stays disabled when it is renamed', async () => {
  await open('brands')
  page.replies['BrandManagement/GetListByCondition'] = found({
    id: 1,
    brandCode: 'QH',
    brandName: '青禾',
    status: false,
    remark: '停产',
  })
  await rename('青禾', '青禾集')
  expect(page.sent('BrandManagement/CUDAggregate')).toEqual([
    lists([], [{ id: 1, brandCode: 'QH', brandName: '青禾集', status: 0, remark: '停产' }]),
  ])
})

test('a remark survives a reload, and saving it keeps a colleague’s new code and state', async () => {
  await open('brands')
  await page.tap('青禾')
  await page.type('备注', '女装')
  window.dispatchEvent(new Event('beforeunload'))
  const names = ['typed:pages/BasicData/BasicMoudle/goodsBrand/goodsBrand', 'windowName']
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()

  const now = { id: 1, brandCode: 'QH2', brandName: '青禾', status: 0, remark: '' }
  await open(
    'brands',
    {
      // The brand is no longer found by its old code.
      'BrandManagement/GetListByCondition': ({ fields }: Sent) =>
        fields.searchKey === 'QH' ? { items: [] } : found(now),
    },
    left,
  )
  await page.tap('保存')
  expect(page.sent('BrandManagement/CUDAggregate')).toEqual([lists([], [{ ...now, remark: '女装' }])])
})

test('a new entry doesn’t overwrite the one before, whose answer got lost', async () => {
  await open('brands', { 'BrandManagement/CUDAggregate': noConnection() })
  await add('红', 'C01')
  await page.tap('关闭', '不保存退出')
  page.replies['BrandManagement/CUDAggregate'] = null
  page.replies['BrandManagement/GetListByCondition'] = found({ id: 9, brandCode: 'C01', brandName: '红', status: 1 })
  await add('蓝', 'C02')
  expect(page.sent('BrandManagement/CUDAggregate').at(-1)).toMatchObject(
    lists([{ id: 0, brandCode: 'C02', brandName: '蓝' }], []),
  )
})

test('a specification value is added under a chosen specification only', async () => {
  await open('specValues')
  await page.tap('新增')
  expect(page.text()).toContain('请先选择规格')
  await page.tap('颜色')
  expect(page.sent('SpecValueManagement/GetSpecId').at(-1)).toMatchObject({ SpecId: '5' })
  await add('白色', 'W')
  await rename('黑色', '墨黑')
  expect(page.sent('SpecValueManagement/CUDAggregate')).toMatchObject([
    lists([{ id: 0, specValueName: '白色', specId: 5 }], []),
    lists([], [{ id: 4, specValueName: '墨黑', productSpecId: 5 }]),
  ])
})

test('a chain that keeps no rights for brands lets them be renamed', async () => {
  await open('brands', { 'ModuleManagement/GetButtonPermission': {} })
  await rename('青禾', '青禾服饰')
  expect(page.sent('BrandManagement/CUDAggregate')).toMatchObject([lists([], [{ brandName: '青禾服饰' }])])
})

test.each([
  ['rights without it', { Create: true }],
  ['rights that never came', noConnection()],
])('a brand can’t be renamed with %s, and the typed name stays', async (_case, rights) => {
  await open('brands', { 'ModuleManagement/GetButtonPermission': rights })
  await rename('青禾', '青禾服饰')
  await vi.waitFor(() => expect(page.text()).toContain('用户暂无修改权限'))
  expect(page.sent('BrandManagement/CUDAggregate')).toEqual([])
  expect((page.find('名称').closest('.cell') ?? document.body).querySelector('input')?.value).toBe('青禾服饰')
})

test('a missing code is marked at its field, and a code in use is reported while the form stays open', async () => {
  await open('brands', { 'BrandManagement/CUDAggregate': refused('品牌编码 QH 已存在') })
  await add('远山', '')
  expect(page.text()).toContain('必填')
  await page.type('编码', 'QH')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('品牌编码 QH 已存在'))
  expect(page.text()).toContain('保存')
})
