import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { device, pages } from '@/platform'
import { noConnection, openPage, plain, refused, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { getSizeAndColorData } from './goodsFormApi'
// Imported here, outside the first test's time limit.
import './ApplicationList.vue'
import './FormPage.vue'
import './ScanPage.vue'

const yes = (data: unknown = null) => plain({ code: 200, message: '', data })
const known = (productId: number, productName: string) => ({
  productId,
  qzUploadProductVo: {
    productCode: `P${productId}`,
    productName,
    barcode: `69${productId}`,
    retailPrice: 129,
    brand: { id: 1, brandCode: 'QH', brandName: '青禾' },
    unit: { id: 1, unitCode: 'J', unitName: '件' },
    category: { id: 5, categoryCode: 'TOP' },
    specs: [{ specCode: 'Size', specValues: [{ specValueName: 'M', specValueCode: 'S1' }] }],
  },
  productPropertyNameVos: [
    { propertyCode: 'Model', propertyValueId: '7401', propertyValueName: '圆领', propertyValueCode: 'C1' },
  ],
})
/** The goods by their codes. Goods 1 can be found by either of two codes. */
const goods: Record<string, object> = { P1: known(1, '上衣'), 691: known(1, '上衣'), P2: known(2, '长裤') }
const asked = ({ fields }: Sent) => yes(goods[String(fields.productCode)] ?? { productId: null })
const field = (fieldName: string, displayName: string, controlType = 2, itemType = 0, more = {}) => ({
  fieldName,
  displayName,
  controlType,
  itemType,
  isShow: true,
  ...more,
})
const kind = {
  id: 81,
  kindName: '服装',
  status: 1,
  seq: 1,
  categoryIds: '5,6',
  categoryName: ['成人'],
  goodsFieldsList: [
    field('productCode', '商品编码', 2, 0, { required: true }),
    field('productName', '商品名称'),
    field('retailPrice', '零售价'),
    field('Model', '款型', 1, 1, { dictionaryJsonDto: { ids: [7401], paramName: ['圆领'] } }),
    field('Kind', '类别', 1, 1),
    field('Weight', '重量', 2, 1, { isShow: false }),
  ],
}
const service = 'qz/product'
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': {},
  'product/getPreviousProduct': asked,
  'kind/query': yes(kind),
  'UnitManagement/GetUnitTree': plain([]),
  'OuManagement/GetOusByTypePage': {
    items: [
      { id: 3, ouName: '示范零售', ouCode: 'DEMO' },
      { id: 4, ouName: '华东', ouCode: 'EAST' },
    ],
    totalCount: 2,
  },
  'BrandManagement/GetAllForSelect': { items: [] },
  'product/isProductCodeExist': yes(false),
  'by/model': yes([
    {
      kindId: 7301,
      kindPropertyValueName: '上装',
      seriesId: 7101,
      seriesPropertyValueName: '基础',
      itemId: 7201,
      itemPropertyValueName: '春夏',
    },
  ]),
  'product/batchAdd': ({ body }: Sent) =>
    yes({ basGoods: (body as object[]).map((row, index) => ({ ...row, id: 70 + index })), failedGoods: [] }),
  'update/70': yes({ id: 70 }),
  'aud/send': yes({ isError: false }),
  'batch/send': yes(),
  'application/query': yes({ data: [] }),
}
const folder = 'pages/BasicData/BasicMoudle/goodsData/ouGoods'
let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string, more: Replies = {}) => {
  page = await openPage(`${folder}/${address}`, { replies: { ...replies, ...more } })
}
const scan = async (...codes: string[]) => {
  for (const code of codes) {
    await page.type('扫描或输入条码、商品编码', code)
    await page.tap('查询')
    await vi.waitFor(() => page.find({ X: '条码或商品编码: X不存在', 691: '该商品已添加' }[code] ?? code))
  }
}
const filed = () =>
  page.requests
    .filter(({ url }) => url.pathname.endsWith(`${service}/batchAdd`))
    .map(({ body }) => body as Record<string, unknown>[])

let say: (message: object) => void
class Socket {
  onmessage?: (event: { data: string }) => void
  constructor() {
    say = (message) => this.onmessage?.({ data: JSON.stringify(message) })
  }
  send() {}
  close() {}
}
beforeEach(() => {
  settings.chainGateway = 'https://chain.test'
  device.isPad = false
  vi.stubGlobal('WebSocket', Socket)
})
afterEach(() => {
  vi.useRealTimers()
  page?.close()
})

test('scanned goods are filed once per organisation with the chain’s data, and unknown ones never', async () => {
  await open('scan')
  await scan('P1', 'X', '691')
  await page.tap('送审')
  expect(page.text()).toContain('请先保存')
  await page.tap('保存', '继续')
  await vi.waitFor(() => page.find('已保存'))
  expect(filed()).toEqual([
    [
      {
        ouId: 3,
        ouCode: expect.anything(),
        groupId: 0,
        supplierId: 0,
        codingRuleId: 0,
        salePropertyId: 0,
        costMethodId: 0,
        discount: 0,
        vipPrice: 0,
        wholePrice: 0,
        purchasePrice: 0,
        remark: '',
        operationId: 0,
        productId: 1,
        productCode: 'P1',
        productName: '上衣',
        barcode: '691',
        retailPrice: 129,
        brandId: 1,
        brandCode: 'QH',
        brandName: '青禾',
        unitId: 1,
        unitCode: 'J',
        unitName: '件',
        categoryId: 5,
        categoryCode: 'TOP',
        basGoodsKindId: 5,
        kindId: 7401,
        kindName: '圆领',
        itemId: 0,
        itemName: '',
        seriesId: 0,
        seriesName: '',
        categoryAliasId: 0,
        categoryAlias: '',
        specs: known(1, '').qzUploadProductVo.specs,
        propertys: known(1, '').productPropertyNameVos,
      },
    ],
  ])
  await scan('P2')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(filed().map((rows) => rows.map(({ productCode }) => productCode))).toEqual([['P1'], ['P2']]),
  )
  await page.tap('提交组织', '示范零售')
  expect(page.text().match(/已保存/g)).toHaveLength(2)
  await page.tap('提交组织', '华东')
  expect(page.text()).not.toContain('已保存')
})

test('after a lost answer the applications are looked for, and only the missing ones are filed', async () => {
  await open('scan', { 'product/batchAdd': noConnection() })
  await scan('P1', 'P2')
  await page.tap('保存')
  await vi.waitFor(() => expect(filed()).toHaveLength(1))
  Object.assign(page.replies, {
    'product/batchAdd': replies['product/batchAdd'],
    'application/query': yes({ data: [{ id: 77, productCode: 'P1', productId: 1 }] }),
  })
  vi.setSystemTime(Date.now() + 121_000)
  await page.tap('保存')
  await vi.waitFor(() => expect(filed()).toHaveLength(2))
  expect(filed()[1].map(({ productCode }) => productCode)).toEqual(['P2'])
  await page.tap('送审')
  const [sent] = page.requests.filter(({ name }) => name === 'batch/send')
  expect((sent.body as { billCode: number }[]).map(({ billCode }) => billCode)).toEqual([77, 70])
})

test.each([
  [
    'a refusal after the first yes keeps the page',
    [{ isError: false }, { isError: true, message: '长裤已停用' }],
    '长裤已停用',
    `${folder}/scan`,
  ],
  ['silence lets go', [], '请稍后在列表中查看', `${folder}/scan`],
  ['a yes leads back to the list', [{ isError: false }, { isError: false }], '', `${folder}/index`],
])('sending scanned goods for review: %s', async (_name, results, words, route) => {
  await open('index')
  await pages.root.open(`/${folder}/scan`)
  await scan('P1')
  await page.tap('保存')
  await vi.waitFor(() => page.find('已保存'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.tap('送审')
  for (const result of results) say({ type: 1, result })
  await vi.advanceTimersByTimeAsync(16_000)
  expect(page.stack.top?.route).toBe(route)
  expect(page.text()).toContain(words)
  if (!results.length) await page.tap('确定')
})

test('another device’s result is ignored, but one after a lost answer leads back to the list', async () => {
  await open('index')
  await pages.root.open(`/${folder}/scan`)
  await scan('P1')
  await page.tap('保存')
  await vi.waitFor(() => page.find('已保存'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  say({ type: 1, result: { isError: false } })
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.text()).not.toMatch(/送审成功|确定离开/)
  page.replies['batch/send'] = noConnection()
  await page.tap('送审')
  say({ type: 1, result: { isError: false } })
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.stack.top?.route).toBe(`${folder}/index`)
})

const newForm = 'add?editFlag=false&ouId=3&ouCode=OU3&basGoodsKindId=81'
test('new goods follow their style, and saving them again files no second application', async () => {
  await open(newForm)
  await page.type('商品编码', 'N1')
  await page.type('商品名称', '长裙')
  await page.tap('款型', '圆领')
  expect(page.text()).not.toContain('重量')
  await page.tap('保存')
  expect(filed()[0][0]).toMatchObject({
    ouId: 3,
    ouCode: 'OU3',
    operationId: 1,
    productCode: 'N1',
    productName: '长裙',
    kindId: 7401,
    categoryAliasId: 7301,
    categoryId: 5,
    basGoodsKindId: 81,
  })
  await page.type('零售价', '268')
  await page.tap('送审')
  expect(page.text()).toContain('请先保存')
  await page.tap('保存')
  const puts = page.requests.filter(({ method }) => method === 'PUT')
  expect(puts).toHaveLength(1)
  expect(puts[0]).toMatchObject({
    headers: { Authorization: 'T', Router: 'goodsProductApprove' },
    body: { retailPrice: 268 },
  })
  expect(filed()).toHaveLength(1)
  await page.tap('送审')
  expect(page.sent('aud/send')).toMatchObject([
    { billCode: 70, moduleUrl: 'goodsProductApprove', note: '', data: { retailPrice: 268 } },
  ])
})

const changes = () => page.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body)
test('a colleague’s change to an application stays, however often the user saves their own', async () => {
  let stored: object = { id: 70, productCode: 'N1', productName: '亚麻长裙', retailPrice: 268 }
  await open(
    'add?editFlag=true&id=70&ouId=3&ouCode=OU3&basGoodsKindId=81&status=0&operationId=1&productCode=N1&productName=长裙&retailPrice=268',
    {
      'product/getProductDetail': yes({}),
      'application/query': () => yes({ data: [stored] }),
      'update/70': ({ body }: Sent) => yes((stored = { ...(body as object), id: 70 })),
    },
  )
  await page.type('零售价', '298')
  await page.tap('保存')
  await vi.waitFor(() => expect(changes()).toMatchObject([{ productName: '亚麻长裙', retailPrice: 298, groupId: 0 }]))
  await page.type('零售价', '288')
  await page.tap('保存')
  await vi.waitFor(() => expect(changes()[1]).toMatchObject({ productName: '亚麻长裙', retailPrice: 288 }))
})

test('a style is chosen if it has no related data, but not if they can’t be loaded', async () => {
  await open(newForm, { 'by/model': noConnection() })
  await page.type('商品编码', 'N1')
  await page.tap('款型', '圆领')
  page.replies['by/model'] = replies['by/model']
  await page.tap('保存')
  expect(filed()[0][0]).toMatchObject({ kindName: '' })
  page.close()

  await open(newForm, { 'by/model': refused('款型没有关联') })
  await page.type('商品编码', 'N1')
  await page.tap('款型', '圆领', '保存')
  expect(filed()[0][0]).toMatchObject({ kindName: '圆领' })
})

test('a corrected application keeps its style, though the list of applications has none', async () => {
  await open(newForm)
  await page.type('商品编码', 'N1')
  await page.type('零售价', '298')
  await page.tap('款型', '圆领', '保存')
  const [[{ propertys }]] = filed()
  expect(propertys).not.toEqual([])
  page.replies['application/query'] = yes({ data: [{ ...filed()[0][0], id: 70, specs: [], propertys: [] }] })
  await page.type('零售价', '268')
  await page.tap('保存')
  await vi.waitFor(() => expect(changes()).toMatchObject([{ retailPrice: 268, propertys }]))
})

test('sending an application for review asks first if a colleague has changed its price', async () => {
  await open(newForm)
  await page.type('商品编码', 'N1')
  await page.type('零售价', '268')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
  page.replies['application/query'] = yes({ data: [{ ...filed()[0][0], id: 70, retailPrice: 68 }] })
  await page.tap('送审')
  await vi.waitFor(() => expect(page.text()).toContain('零售价 268 → 68'))
  expect(page.sent('aud/send')).toEqual([])
  await page.tap('仍然送审')
  await vi.waitFor(() => expect(page.sent('aud/send')).toMatchObject([{ data: { retailPrice: 68 } }]))
})

test('correcting an application saved without an answer changes it, and files no second one', async () => {
  await open(newForm, { 'product/batchAdd': noConnection() })
  await page.type('商品编码', 'N1')
  await page.type('零售价', '199')
  await page.tap('保存')
  await vi.waitFor(() => expect(filed()).toHaveLength(1))
  page.replies['application/query'] = ({ body }: Sent) =>
    yes({
      data: (body as { productCodes: string[] }).productCodes.includes('N1') ? [{ ...filed()[0][0], id: 70 }] : [],
    })
  await page.type('商品编码', 'N2')
  await page.type('零售价', '299')
  await page.tap('保存')
  await vi.waitFor(() => expect(changes()).toMatchObject([{ productCode: 'N2', retailPrice: 299 }]))
  expect(filed()).toHaveLength(1)
})

test('goods that the chain has already are applied for with the chain’s data', async () => {
  await open(newForm)
  await page.type('商品编码', 'P1')
  await vi.waitFor(() =>
    expect(document.querySelector<HTMLInputElement>('[aria-label="商品名称"]')?.value).toBe('上衣'),
  )
  expect(document.querySelector<HTMLInputElement>('[aria-label="商品名称"]')?.disabled).toBe(true)
  await page.tap('保存')
  expect(filed()[0][0]).toMatchObject({ operationId: 0, productId: 1, basGoodsKindId: 81 })
})

test('goods that the chain has are still recognised after a reload, even if it answers late', async () => {
  await open(newForm)
  await page.type('商品编码', 'P1')
  const address = `typed:${folder}/${newForm}`
  await vi.waitFor(() => expect(storage.get(address)).toBeTruthy())
  const left = { [address]: storage.get(address), windowName: storage.get('windowName') }
  page.close()

  page = await openPage(`${folder}/${newForm}`, {
    replies: { ...replies, 'product/getPreviousProduct': noConnection() },
    storage: left,
  })
  expect(page.text()).toContain('加载失败')
  page.replies['product/getPreviousProduct'] = asked
  await page.tap('重试')
  await page.tap('保存')
  expect(filed()[0][0]).toMatchObject({ productId: 1 })
})

test('the list requests the states of its tab, and text in a row never becomes another parameter', async () => {
  await open('index', {
    'application/query': yes({
      data: [{ id: 7, productName: '上衣&id=9?', operationId: 1, status: 0, basGoodsKindId: 81, ouId: 3 }],
    }),
    'product/getProductDetail': yes({}),
  })
  expect(page.sent('application/query')[0]).toEqual({
    categoryAliasIds: [],
    seriesIds: [],
    itemIds: [],
    kindIds: [],
    operationId: '',
    businessStatuses: [1, 2],
    statuses: [0, 3],
    startTime: expect.any(String),
    endTime: expect.any(String),
    ouIds: [3],
    isDesc: true,
    pageRequest: { page: 1, size: 5000 },
  })
  await page.tap('上衣&id=9?')
  await vi.waitFor(() => expect(page.sent('product/getProductDetail')).toEqual([{ basGoodsId: '7' }]))
  // The list is loaded again, since head office may have approved the application meanwhile.
  const before = page.sent('application/query').length
  await page.stack.back()
  await vi.waitFor(() => expect(page.sent('application/query').length).toBeGreaterThan(before))
})

test('the last tick of a filter can be taken away', async () => {
  await open('index', {
    'PropertyValueManagement/GetPropertyId': { items: [{ id: 5, propertyValueName: '外套' }], totalCount: 1 },
  })
  const asked = () => page.sent('application/query').at(-1)?.categoryAliasIds
  await page.tap('筛选', '类别', '外套', '确定（1）', '确定')
  expect(asked()).toEqual([5])
  await page.tap('筛选', '类别', '外套', '确定', '确定')
  expect(asked()).toEqual([])
})

test.each([
  [[{ id: 1, specgroupName: '童装', specgroupCode: 'C' }], '1', 'C'],
  [
    [
      { id: 1, specgroupName: '童装', specgroupCode: 'C' },
      { id: 2, specgroupName: '成人', specgroupCode: 'A' },
    ],
    '2',
    'A',
  ],
  [
    [
      { id: 1, specgroupName: '童装', specgroupCode: 'C' },
      { id: 2, specgroupName: '鞋', specgroupCode: 'S' },
    ],
    undefined,
    '',
  ],
])('with the groups %j, sizes are requested from the right one, or from all', async (groups, group, specGroupCode) => {
  await open('scan', {
    'CategoryFeatureManagement/GetCategoryFeature': { id: 9 },
    'CategoryFeatureItemManagement/GetAllItem': [{ itemSourceId: 2, specCode: 'Size' }],
    'SpecgroupManagement/GetAllSepcGroupGrpc': groups,
    'SpecValueManagement/GetProductSpecValue': [{ specValueName: 'M' }],
  })
  expect(await getSizeAndColorData('5', '成人')).toEqual({
    Size: [{ specValueName: 'M', specCode: 'Size', specGroupCode }],
    Color: [],
  })
  expect(page.sent('SpecValueManagement/GetProductSpecValue')).toEqual([
    { SpecId: '2', ...(group && { SpecgroupId: group }) },
  ])
})
