import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, refused, type Replies } from '#test/openPage'
import type { Sent } from '#test/backEnd'
import { storage } from '#test/storage'
import { device, events } from '@/platform'
import { startScanInputs } from '@/scan'
import './GoodsPage.vue'
import './SpecList.vue'

const [red, blue, small, medium, large] = [
  { specId: 1, specValueId: 11, specValueCode: 'R', specValueName: '红' },
  { specId: 1, specValueId: 12, specValueCode: 'B', specValueName: '蓝' },
  { specId: 2, specValueId: 21, specValueCode: 'S', specValueName: 'S' },
  { specId: 2, specValueId: 22, specValueCode: 'M', specValueName: 'M' },
  { specId: 2, specValueId: 23, specValueCode: 'L', specValueName: 'L' },
]
const colour = (...values: object[]) => ({
  id: 81,
  specId: 1,
  specName: '颜色',
  basSpecgroupId: 1,
  productSpecValue_GrandTable: values,
})
const size = { id: 82, specId: 2, specName: '尺码', basSpecgroupId: 2, productSpecValue_GrandTable: [small] }
const sku = (id: number, barcode: string, ...values: object[]) => ({
  id,
  barcode,
  retailPrice: 359,
  wholePrice: 200,
  status: true,
  skcCode: 'P1R',
  skuSpecValue_GrandTable: values,
})
const usual: Replies = {
  'ProductManagement/Get': {
    id: 7,
    ouId: 3,
    ouId_OuName: '示范零售',
    categoryId: 3,
    categoryName: '外套',
    productCode: 'P1',
    productName: '夹克',
    unitId: 1,
    unitId_UnitName: '件',
    retailPrice: 359,
    wholePrice: 200,
    status: 1,
    multiUnitEnabled: false,
    productPicture_ChildTable: [],
  },
  'ProductPropertyManagement/GetProductPropertyList': [
    {
      id: 4,
      propertyId: 8,
      propertyId_PropertyCode: 'WEIGHT',
      propertyId_PropertyName: '重量',
      propertyValueCode: '',
      propertyValueName: '120g',
      controlType: 3,
    },
    {
      id: 5,
      propertyId: 9,
      propertyId_PropertyCode: 'IN',
      propertyId_PropertyName: '是否进口',
      propertyValueCode: 'true',
      propertyValueName: 'true',
      controlType: 6,
    },
  ],
  'ProductSpecManagement/GetAllSpec': [colour(red, blue), size],
  'SkuManagement/GetSKUList': [sku(71, '6901', red, small), sku(72, '6902', blue, small)],
  'ProductOuManagement/GetProductOuList': [],
  'ProductUnitManagement/GetProductUnitList': [],
  'ProductManagement/Update': { id: 7 },
  'ProductManagement/Create': { id: 7 },
  'ProductManagement/GetListByCondition': { items: [] },
  'SpecgroupManagement/GetAllSepcGroupGrpc': [{ id: 1, specgroupName: '全部颜色' }],
  'SpecValueManagement/GetProductSpecValue': [
    { id: 11, specValueCode: 'R', specValueName: '红' },
    { id: 12, specValueCode: 'B', specValueName: '蓝' },
    { id: 13, specValueCode: 'G', specValueName: '绿' },
  ],
  'ProductCodeRuleManagement/GetAllProductCodeRule': { items: [] },
  'CategoryManagement/GetCategoryTree': plain([{ id: 3, categoryName: '外套', childNodes: [] }]),
  'CategoryFeatureManagement/GetCategoryFeature': { id: 30, uniqueCodeMgt: true, lotMgt: false },
  'CategoryFeatureItemManagement/GetAllItem': ({ fields }: Sent) =>
    Number(fields.ItemType) === 2 ? [{ itemSourceId: 1, specName: '颜色' }] : [],
  'UnitManagement/GetUnitDropDownList': [{ id: 1, unitName: '件' }],
  'UnitConvertManagement/GetDetail': [
    { groupId: 1, unitId: 1, unitId_UnitName: '件', destUnitId: 6, destUnitId_UnitName: '箱', factor: 20 },
  ],
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(query = '?id=7', replies: Replies = {}) {
  device.isPad = false
  page = await openPage(`pages/BasicData/BasicMoudle/goodsData/goodsDataDetail${query}`, {
    replies: { ...usual, ...replies },
  })
}
const sent = (method: string) => page.sent(`ProductManagement/${method}`)
/** Taps the last button with this name, which is the one in the dialog. */
const confirm = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button')]
    .filter(({ textContent }) => textContent?.trim() === name)
    .at(-1)!
    .click()
afterEach(() => page.close())

test('a corrected code and a new price reach the SKUs, which keep their barcodes', async () => {
  await open()
  await page.type('编码', 'P 2é-')
  await page.type('零售价', '399')
  await page.tap('全部改为 ¥399.00', '保存')
  expect(sent('Update')).toMatchObject([
    {
      productCode: 'P2-',
      productProperty_ChildTable: [
        { id: 4, propertyValueCode: '', propertyValueName: '120g' },
        { id: 5, propertyId: 9, propertyValueCode: 'true' },
      ],
      sku_ChildTable: [
        { id: 71, skuCode: 'P2-RS', skcCode: 'P1R', barcode: '6901', retailPrice: 399 },
        { id: 72, skuCode: 'P2-BS', barcode: '6902' },
      ],
    },
  ])
  expect(Object.keys(sent('Update')[0]).filter((field) => field.includes('.'))).toEqual([])
})

test('a save asks before SKUs, even a colleague’s, get the new price, and other prices stay', async () => {
  const half = [sku(71, '6901', red, small), { ...sku(72, '6902', blue, small), retailPrice: 25 }]
  await open('?id=7', { 'SkuManagement/GetSKUList': half })
  await page.type('零售价', '399')
  expect(page.text()).toContain('全部改为 ¥399.00')
  const green = { specId: 1, specValueId: 13, specValueCode: 'G', specValueName: '绿' }
  page.replies['ProductSpecManagement/GetAllSpec'] = [colour(red, blue, green), size]
  page.replies['SkuManagement/GetSKUList'] = [...half, sku(73, '6903', green, small)]
  await page.tap('更多资料')
  await page.type('批发价', '180')
  await page.tap('保存')
  expect(page.text()).toContain('零售价 ¥399.00、批发价 ¥180.00')
  // Both buttons of the dialog save. "Back" chooses neither, so nothing is saved.
  await page.stack.back()
  await page.settle()
  expect(sent('Update')).toEqual([])
  await page.tap('保存', '改为新价格')
  await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
  const both = { retailPrice: 399, wholePrice: 180 }
  expect(sent('Update')[0].sku_ChildTable).toMatchObject([both, { retailPrice: 25, wholePrice: 180 }, both])
})

test.each([
  ['用我填写的', ['6909', 379]],
  ['保留现在的', ['6905', 379]],
])('the user decides whose barcode a SKU gets (%s), and a colleague’s new price stays', async (answer, red71) => {
  await open()
  await page.tap('红')
  await page.type('条码', '6909')
  await page.tap('完成')
  const [first, second] = usual['SkuManagement/GetSKUList'] as object[]
  page.replies['SkuManagement/GetSKUList'] = [{ ...first, barcode: '6905', retailPrice: 379 }, second]
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('红 / S 条码：您填写 6909，现在是 6905'))
  // "Back" chooses neither button, so nothing is saved.
  await page.stack.back()
  expect(sent('Update')).toEqual([])
  await page.tap('保存', answer)
  await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
  const [{ barcode, retailPrice }] = sent('Update')[0].sku_ChildTable as Record<string, unknown>[]
  expect([barcode, retailPrice]).toEqual(red71)
})

test('a save names barcodes for a colour that a colleague removed, and asks about changed prices', async () => {
  await open()
  await page.tap('蓝')
  await page.type('条码', '6909')
  await page.tap('完成')
  await page.type('零售价', '399')
  await page.tap('全部改为 ¥399.00')
  page.replies['ProductSpecManagement/GetAllSpec'] = [colour(red), size]
  page.replies['SkuManagement/GetSKUList'] = [{ ...sku(71, '6901', red, small), retailPrice: 89 }]
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('蓝 / S 条码 6909'))
  // "Back" sends nothing, so the user can still note the barcode down.
  await page.stack.back()
  await page.settle()
  expect(sent('Update')).toEqual([])
  await page.tap('保存', '保存其他内容')
  await vi.waitFor(() => expect(page.text()).toContain('红 / S 零售价：您填写 399，现在是 89'))
  await page.tap('保留现在的')
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([{ retailPrice: 399, sku_ChildTable: [{ id: 71, retailPrice: 89 }] }]),
  )
})

test('input for a colour that the user removes isn’t reported as lost through a colleague', async () => {
  await open()
  await page.tap('蓝')
  await page.type('条码', '6909')
  await page.tap('完成', '颜色')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('蓝', '确 认（1）', '保存')
  await vi.waitFor(() => page.find('删除并保存'))
  await page.tap('删除并保存')
  await vi.waitFor(() => expect(sent('Update')).toMatchObject([{ sku_ChildTable: [{ id: 71 }] }]))
})

test.each([
  ['用我填写的', [399, 399]],
  ['保留现在的', [89, 399]],
])(
  'the user decides if a price for all SKUs replaces one that a colleague has just set (%s)',
  async (answer, prices) => {
    await open()
    await page.type('零售价', '399')
    await page.tap('全部改为 ¥399.00')
    const [first, second] = usual['SkuManagement/GetSKUList'] as object[]
    page.replies['SkuManagement/GetSKUList'] = [{ ...first, retailPrice: 89 }, second]
    await page.tap('保存')
    await vi.waitFor(() => expect(page.text()).toContain('红 / S 零售价：您填写 399，现在是 89'))
    expect(page.text()).not.toContain('蓝 / S')
    await page.tap(answer)
    await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
    expect((sent('Update')[0].sku_ChildTable as { retailPrice: number }[]).map((row) => row.retailPrice)).toEqual(
      prices,
    )
  },
)

test('a barcode saved without an answer isn’t taken for a colleague’s when it is corrected', async () => {
  await open('?id=7', { 'ProductManagement/Update': noConnection() })
  const [first, second] = usual['SkuManagement/GetSKUList'] as object[]
  for (const barcode of ['6905', '6909']) {
    await page.tap('红')
    await page.type('条码', barcode)
    await page.tap('完成', '保存')
    await vi.waitFor(() => expect(page.text()).toContain('资料可能已经保存'))
    page.replies['SkuManagement/GetSKUList'] = [{ ...first, barcode }, second]
  }
  expect(sent('Update').map((goods) => (goods.sku_ChildTable as { barcode: string }[])[0].barcode)).toEqual([
    '6905',
    '6909',
  ])
})

test('replacing a colour shows how many saved SKUs are lost, and saves only after a confirmation', async () => {
  await open()
  await page.tap('颜色')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('蓝', '绿', '确 认（2）')
  await vi.waitFor(() => expect(page.text()).toContain('红、绿'))
  // The new colour gets the new price; for those already sold the user has to confirm it. Their labels show the old one until
  // it is saved.
  await page.type('零售价', '399')
  expect(page.text()).toContain('全部改为 ¥399.00')
  await page.tap('标签')
  expect(page.text()).toContain('请先保存')
  await page.tap('保存')
  expect(page.text()).toContain('1 个已保存的 SKU')
  expect(sent('Update')).toEqual([])
  confirm('删除并保存')
  await vi.waitFor(() => page.find('保留原价'))
  confirm('保留原价')
  await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
  expect(sent('Update')).toMatchObject([
    {
      sku_ChildTable: [
        { id: 71, retailPrice: 359 },
        { id: 0, retailPrice: 399 },
      ],
      productPicture_ChildTable: [{ specValueId: 11 }, { specValueId: 13, productPicture: [] }],
    },
  ])
})

const typed = 'typed:pages/BasicData/BasicMoudle/goodsData/goodsDataDetail?id=7'
test('typed text and colours that are being chosen survive a reload', async () => {
  await open()
  await page.type('名称', '工装夹克')
  await page.tap('颜色')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('绿')
  window.dispatchEvent(new Event('beforeunload'))
  const names = [typed, 'windowName', 'typed:pages/BasicData/BasicMoudle/goodsData/specList']
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()

  device.isPad = false
  page = await openPage('pages/BasicData/BasicMoudle/goodsData/goodsDataDetail?id=7', { replies: usual, storage: left })
  await page.stack.open('/pages/BasicData/BasicMoudle/goodsData/specList')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('确 认（3）')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    { productName: '工装夹克', sku_ChildTable: [{ id: 71 }, { id: 72 }, { id: 0 }] },
  ])
})

test('typed text survives a reload without a connection, and colours never reach other goods', async () => {
  await open()
  await page.type('名称', '工装夹克')
  await vi.waitFor(() => expect(storage.get(typed)).toBeTruthy())
  const left = {
    [typed]: storage.get(typed),
    windowName: storage.get('windowName'),
    productSpec_ChildTable: [colour(red)],
  }
  page.close()

  device.isPad = false
  page = await openPage('pages/BasicData/BasicMoudle/goodsData/goodsDataDetail?id=7', {
    replies: { ...usual, 'ProductManagement/Get': noConnection() },
    storage: left,
  })
  expect(page.text()).toContain('加载失败')
  expect(storage.get(typed)).toMatchObject({ held: { record: { productName: '工装夹克' } } })
  await page.stack.redirect('/pages/BasicData/BasicMoudle/goodsData/goodsDataDetail?id=8')
  await page.settle()
  expect(storage.get('productSpec_ChildTable')).toBeFalsy()
})

test('deleting goods asks first if a colleague has changed them, not if fields were unfolded', async () => {
  await open()
  await page.tap('更多资料', '删除', '删除')
  expect([page.text().includes('内容已有变化'), page.sent('ProductManagement/BatchDelete').length]).toEqual([false, 1])
  page.close()
  await open()
  page.replies['ProductManagement/Get'] = { ...(usual['ProductManagement/Get'] as object), productName: '风衣' }
  await page.tap('删除', '删除')
  expect([page.text().includes('名称 夹克 → 风衣'), page.sent('ProductManagement/BatchDelete')]).toEqual([true, []])
  await page.tap('先看一看')
})

test('goods open and can be saved if services send no lists of colours, properties or units', async () => {
  await open('?id=7', {
    'ProductPropertyManagement/GetProductPropertyList': null,
    'ProductSpecManagement/GetAllSpec': null,
    'SkuManagement/GetSKUList': [{ ...sku(71, '6901'), skuSpecValue_GrandTable: null }],
    'ProductOuManagement/GetProductOuList': null,
    'ProductUnitManagement/GetProductUnitList': null,
  })
  await page.type('名称', '围巾')
  // The title still shows the name that is being replaced.
  page.find('商品 · 夹克')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([{ productName: '围巾', sku_ChildTable: [{ id: 71, barcode: '6901' }] }])
})

test.each([
  ['their SKU has', [], [sku(71, '6901')]],
  ['all colours have', [colour(red, blue), size], [sku(71, '6901', red, small), sku(72, '6902', blue, small)]],
])('a save asks about a new price, and about no other, even if %s kept an older one', async (_case, specs, skus) => {
  const older = { retailPrice: 299, wholePrice: 180 }
  await open('?id=7', {
    'ProductSpecManagement/GetAllSpec': specs,
    'SkuManagement/GetSKUList': skus.map((one) => ({ ...one, ...older })),
  })
  await page.type('零售价', '399')
  await page.tap('保存')
  page.find('零售价 ¥399.00：已保存的 SKU 还是原来的价格。\n保留原价：仍按原来的价格销售。')
  await page.tap('改为新价格')
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([
      { retailPrice: 399, wholePrice: 200, sku_ChildTable: skus.map(() => ({ ...older, retailPrice: 399 })) },
    ]),
  )
})

test.each([
  [1, 'PropertyValueManagement/GetValueList', 'A'],
  [4, 'BasParaConfig/GetResource', '3'],
])(
  'a property of type %i keeps its value when its choices are refused',
  async (controlType, list, propertyValueCode) => {
    const property = { id: 4, propertyId: 9, propertyId_PropertyName: '面料', controlType, propertyValueCode }
    await open('?id=7', {
      'ProductPropertyManagement/GetProductPropertyList': [{ ...property, propertyValueName: '纯棉' }],
      [list]: refused('属性已停用'),
    })
    await page.tap('更多资料')
    expect([page.text().includes('属性已停用'), page.text().includes('纯棉')]).toEqual([true, true])
    await page.type('名称', '围巾')
    await page.tap('保存')
    expect(sent('Update')).toMatchObject([
      { productProperty_ChildTable: [{ propertyId: 9, propertyValueCode, propertyValueName: '纯棉' }] },
    ])
  },
)

test('a category without requirements can be chosen, and so can a colour without groups', async () => {
  await open('', {
    'CategoryFeatureManagement/GetCategoryFeature': null,
    'CategoryFeatureItemManagement/GetAllItem': null,
    'UnitConvertManagement/GetDetail': null,
  })
  await page.tap('类目', '外套', '单位', '件')
  expect(page.text()).not.toContain('操作失败')
  page.close()
  await open('?id=7', { 'SpecgroupManagement/GetAllSepcGroupGrpc': null })
  await page.tap('颜色')
  await vi.waitFor(() => page.find('绿'))
})

test('a unit isn’t chosen if its conversions can’t be loaded', async () => {
  await open('', { 'UnitConvertManagement/GetDetail': noConnection() })
  await page.tap('单位', '件')
  page.replies['UnitConvertManagement/GetDetail'] = usual['UnitConvertManagement/GetDetail']
  await vi.waitFor(() => expect(page.text()).not.toContain('件'))
  await page.tap('单位', '件', '更多资料')
  expect(page.text()).toContain('1箱 = 20件')
})

test('a barcode from a handheld or camera goes into the tapped field, else the next empty one', async () => {
  await open('?id=7', {
    'ProductSpecManagement/GetAllSpec': [colour(red), { ...size, productSpecValue_GrandTable: [small, medium, large] }],
    'SkuManagement/GetSKUList': [sku(71, '', red, small), sku(72, '6901', red, medium), sku(73, '', red, large)],
  })
  startScanInputs()
  await page.tap('红')
  const fields = () => [...document.querySelectorAll<HTMLInputElement>('.skus input[aria-label="条码"]')]
  const codes = () => fields().map(({ value }) => value)
  const read = async (code: string) => {
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await vi.waitFor(() => expect(codes()).toContain(code))
  }
  await read('6902')
  const enter = () => {
    fields()[0].focus()
    fields()[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    return fields().indexOf(document.activeElement as HTMLInputElement)
  }
  expect(enter()).toBe(2)
  await read('6903')
  expect(codes()).toEqual(['6902', '6901', '6903'])
  // A code that is scanned twice isn't appended to that of the next size.
  expect(enter()).toBe(-1)
  fields()[0].focus()
  await read('6904')
  expect(codes()).toEqual(['6904', '6901', '6903'])
  expect(document.activeElement).toBe(fields()[1])

  // A scanned code replaces the one in the field.
  const { selectionStart, selectionEnd } = fields()[1]
  expect([selectionStart, selectionEnd]).toEqual([0, 4])

  await page.tap('扫码')
  // A browser takes the focus from a field that is no longer shown.
  fields()[1].blur()
  events.emit('handleScan', { code: '6905' })
  await vi.waitFor(() => expect(codes()).toEqual(['6904', '6905', '6903']))
})

test('colours that were ticked but not confirmed change nothing', async () => {
  await open()
  await page.tap('颜色')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('绿')
  await page.stack.back()
  expect(page.text()).toContain('红、蓝')
})

test.each(['ProductSpecManagement/GetAllSpec', 'SkuManagement/GetSKUList'])(
  'goods can’t be saved without an answer of %s',
  async (name) => {
    await open('?id=7', { [name]: noConnection })
    expect(page.text()).toContain('加载失败')
    expect(page.text()).not.toContain('保存')
  },
)

test('goods that have colours but no sizes can get a new price', async () => {
  await open('?id=7', {
    'ProductSpecManagement/GetAllSpec': [colour(red), { ...size, productSpecValue_GrandTable: [] }],
    'SkuManagement/GetSKUList': [sku(71, '6901', red)],
    'ProductManagement/Update': null,
  })
  await page.type('零售价', '299')
  await page.tap('保存', '改为新价格')
  await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
})

test('new goods follow their category, need a colour, and keep what was typed after a refusal', async () => {
  await open('', { 'ProductManagement/Create': refused('商品编码 P1 已存在') })
  await page.tap('类目', '外套', '单位', '件')
  await page.type('名称', '夹克')
  await page.type('编码', 'P1')
  await page.tap('保存')
  expect(page.text()).toContain('颜色还没有选择规格值')
  await page.tap('颜色*')
  await vi.waitFor(() => page.find('绿'))
  await page.tap('绿', '确 认（1）')
  // Choosing the same category again removes nothing.
  await page.tap('类目', '外套')
  // The price also applies to colours that were chosen before it was typed.
  await page.type('零售价', '199.5')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('商品编码 P1 已存在'))
  expect(sent('Create')).toMatchObject([
    {
      uniqueMgt: true,
      unitId: 1,
      productUnit_ChildTable: [
        { unitName: '件', isBasicUnit: true },
        { unitName: '箱', factor: 20 },
      ],
      sku_ChildTable: [{ skuCode: 'P1G', retailPrice: 199.5 }],
    },
  ])
  expect(page.text()).toContain('绿')

  // The response to a new record is lost, and the price is corrected. All SKUs get the new price, except the SKU with a price
  // of its own.
  page.replies['ProductManagement/Create'] = noConnection()
  await page.tap('保存')
  await vi.waitFor(() => expect(sent('Create')).toHaveLength(2))
  const [, filed] = sent('Create')
  const [own] = filed.sku_ChildTable as object[]
  Object.assign(page.replies, {
    'ProductManagement/GetListByCondition': { items: [{ id: 7, productCode: 'P1' }] },
    'ProductManagement/Get': { ...filed, id: 7 },
    'ProductSpecManagement/GetAllSpec': [
      colour({ specId: 1, specValueId: 13, specValueCode: 'G', specValueName: '绿' }, red),
    ],
    'SkuManagement/GetSKUList': [
      { ...own, id: 71 },
      { ...sku(72, '6902', red), retailPrice: 229 },
    ],
  })
  await page.type('零售价', '299.5')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([
      {
        retailPrice: 299.5,
        sku_ChildTable: [
          { id: 71, retailPrice: 299.5 },
          { id: 72, retailPrice: 229 },
        ],
      },
    ]),
  )
})
