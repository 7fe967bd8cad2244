import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { useEntries } from '@/bills/goods'
import type { AddGoodsQuestion, SpecLine } from '@/bills/questions'
import { insertSql } from '@/localdb'
import { definePages, events, registerPages } from '@/platform'
import { useLocalDatabase } from '#test/localDatabase'
import { noConnection, openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const shirt = { productId: 9, productCode: 'T1', productName: '上衣', retailPrice: 129 }
const skus = {
  9: [
    { ...shirt, skuId: 1, skuCode: 'T1-M', barcode: '691', colorName: '白', sizeName: 'M', invQty: 8 },
    { ...shirt, skuId: 2, skuCode: 'T1-L', barcode: '692', colorName: '白', sizeName: 'L', invQty: 5 },
  ],
  10: [
    {
      ...shirt,
      productId: 10,
      productCode: 'J1',
      productName: '长裤',
      skuId: 3,
      skuCode: 'J1-F',
      barcode: '693',
      colorName: '黑',
      sizeName: '均码',
    },
  ],
}
const products = [
  { id: 9, productCode: 'T1', productName: '上衣', brandId: 1 },
  { id: 10, productCode: 'J1', productName: '长裤', brandId: 1 },
]
const usualLines = [{ ...skus[9][0], id: 71, qty: 5, remark: '加急' }] as unknown as SpecLine[]
/** The lines of the bill: each test may change them. */
let held = usualLines

const taken = vi.fn()
registerPages(
  definePages('test', {
    bill: {
      load: async () => ({
        default: defineComponent(() => {
          const bill = { kind: { pageKey: 'bill' }, id: 57, draft: '', isModify: false, isReady: async () => true }
          useEntries(
            { ...bill, t: (_key, text) => text },
            {
              specConfirm: taken,
              getProductLines: async (code) => held.filter((line) => line.productCode === code),
            },
          )
          return () => h('p', '单据')
        }),
      }),
    },
  }),
)

const usual: Replies = {
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys_batchmanagement', paraValue: '1' }],
  'ProductManagement/GetListByCondition': ({ fields }: { fields: { searchKey: string; skuBarCode: string } }) => {
    const items = products.filter(
      (product) => product.productName.includes(fields.searchKey) && (!fields.skuBarCode || product.id === 10),
    )
    return { items, totalCount: items.length }
  },
  'SkuManagement/GetProductDetail': ({ fields }: { fields: { productId: 9 | 10 } }) => ({
    items: skus[fields.productId],
    totalCount: 1,
  }),
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  taken.mockReset()
  held = usualLines
})

async function open(
  config: Partial<AddGoodsQuestion> = {},
  replies: Replies = {},
  fields: Partial<AddGoodsQuestion['httpParams']> = {},
) {
  const specConfig: AddGoodsQuestion = {
    productId: '',
    totalQty: 20,
    emitKey: 'specSave',
    pageKey: 'myBill',
    ...config,
    httpParams: {
      id: 57,
      outOuId: 3,
      outStockId: 20,
      inOuId: 3,
      inStockId: 21,
      productCode: '',
      billType: 13,
      matchAllOuIds: true,
      ...fields,
    },
  }
  page = await openPage('test/bill', { storage: { specConfig }, replies: { ...usual, ...replies } })
  await page.stack.open('pages/inv/addDtl/addDtl')
  await page.settle()
}

async function search(text: string) {
  const input = document.querySelector<HTMLInputElement>('.search input')!
  input.value = text
  input.form!.dispatchEvent(new Event('submit', { cancelable: true }))
  await page.settle()
}

async function enter(product: string, quantities: Record<string, string>) {
  await page.tap(product)
  await vi.waitFor(() => expect(document.querySelector('.sku-grid input')).toBeTruthy())
  for (const [cell, qty] of Object.entries(quantities)) await page.type(cell, qty)
  await page.tap('确定')
}

test('the bill gets the quantities of all products, whatever was searched for in between', async () => {
  await open()
  expect(page.sent('ProductManagement/GetListByCondition')).toMatchObject([
    { ouIdList: [3], matchAllOuIds: true, status: 1, skipCount: 0, maxResultCount: 20 },
  ])
  await enter('上衣', { '白 M': '2', '白 L': '4' })
  await search('裤')
  expect(page.text()).not.toContain('上衣')
  await enter('长裤', { '黑 均码': '1' })
  await search('')
  expect(page.find('上衣').closest('button')!.textContent).toContain('已选 6')
  expect(page.text()).toContain('单据共 22 件')
  // When a product is opened again, its grid shows what was entered, without a new request.
  await enter('上衣', { '白 L': '3' })
  expect(page.sent('SkuManagement/GetProductDetail')).toHaveLength(2)

  await page.tap('选好了', '选好了')
  expect(taken).toHaveBeenCalledOnce()
  expect(taken.mock.calls[0]).toMatchObject([
    {
      add: [
        { skuId: 2, qty: 3 },
        { skuId: 3, qty: 1 },
      ],
      modify: [{ id: 71, skuId: 1, qty: 2, originQty: 5, remark: '加急' }],
      delete: [],
    },
  ])
  expect(page.stack.top?.route).toBe('pages/inv/addDtl/addDtl')
  events.emit('specSaveEnd')
  await page.settle()
  expect(page.stack.top?.route).toBe('test/bill')
})

const priced: AddGoodsQuestion['priced'] = {
  service: 'inventoryPort',
  grid: 'Priced/Grid',
  preview: 'Priced/Preview',
  query: {},
  billId: 57,
  typed: ['discount', 'settlementPrice'],
  seen: ['discount', 'settlementPrice', 'settlementAmount'],
  mask: '***',
  most: 999,
  takesMarkup: false,
  hasCodes: false,
}
test.each([
  ['a quantity', '白 M', '10', { qty: 10, settlementPrice: 104, settlementAmount: 1040 }],
  ['a quantity above the most', '白 M', '1000', { qty: 999, settlementPrice: 104, settlementAmount: 103_896 }],
  ['a price', '结算价', '99.5', { qty: 1, settlementPrice: 99.5, settlementAmount: 99.5 }],
  ['a discount', '折扣', '0.85', { qty: 1, discount: 0.85, settlementPrice: 88.4, settlementAmount: 88.4 }],
])(
  '%s that is confirmed right after it was typed is saved with the matching amount',
  async (_case, label, typed, line) => {
    const size = { skuId: 2, barCode: '692', sizeName: 'M', qty: 0, price: 104, discount: 1 }
    await open(
      { priced },
      {
        'Priced/Grid': {
          colorDetail: [{ colorName: '白', sizeDetail: [{ ...size, settlementPrice: 0, settlementAmount: 0 }] }],
        },
        // For prices without tax, rounding may turn a full price into this discount.
        'Priced/Preview': {
          dtlUpdateList: [{ ...size, discount: 1.0001, settlementPrice: '104', settlementAmount: '104' }],
        },
      },
    )
    await page.tap('上衣')
    await vi.waitFor(() => page.find('白 M'))
    await page.type('白 M', '1')
    await vi.waitFor(() => expect(page.text()).toContain('104.00'))
    page.find('白 M').dispatchEvent(new Event('focusin', { bubbles: true }))
    await page.settle()
    await page.type(label, typed)
    await page.tap('确定', '选好了')
    expect(taken.mock.lastCall?.[0]).toMatchObject({ add: [line] })
  },
)

test('sizes that have no name are known by their barcodes', async () => {
  const size = { qty: 0, price: 104, discount: 1, settlementPrice: 104, settlementAmount: 0 }
  const sizeDetail = [
    { ...size, skuId: 1, barCode: '691' },
    { ...size, skuId: 2, barCode: '692', sizeName: '' },
  ]
  await open({ priced }, { 'Priced/Grid': { colorDetail: [{ colorName: '白', sizeDetail }] } })
  await page.tap('上衣')
  await vi.waitFor(() => page.find('白 691'))
  page.find('白 692')
})

test('a price typed for one size stays when another size is changed, also after reopening the grid', async () => {
  const saved = [1, 2].map((skuId) => ({ skuId, discount: 1, settlementPrice: 52, settlementAmount: 260 }))
  const lines = saved.map(
    (row) => ({ ...skus[9][row.skuId - 1], ...row, id: row.skuId, qty: 5 }) as unknown as SpecLine,
  )
  held = lines
  const sizeDetail = saved.map((row, at) => ({ ...row, qty: 5, price: 52, barCode: `${at}`, sizeName: 'ML'[at] }))
  type Row = Record<'skuId' | 'qty' | 'settlementPrice' | 'settlementAmount', number>
  await open(
    { priced: { ...priced, typed: ['settlementPrice', 'settlementAmount'] } },
    {
      'Priced/Grid': { colorDetail: [{ colorName: '白', sizeDetail }] },
      'Priced/Preview': ({ fields }: { fields: { dtlUpdateList: Row[] } }) => ({
        dtlUpdateList: saved.map((row) => {
          const sent = fields.dtlUpdateList.find(({ skuId }) => skuId === row.skuId)
          if (!sent) return row
          const settlementAmount = sent.settlementAmount ?? sent.qty * sent.settlementPrice
          return { ...row, settlementPrice: settlementAmount / sent.qty, settlementAmount }
        }),
      }),
    },
  )
  /** A value that is typed slowly causes more than one request. */
  const answered = async (row: object) => {
    const dtlUpdateList = expect.arrayContaining([expect.objectContaining(row)])
    await vi.waitFor(() => expect(page.sent('Priced/Preview').at(-1)).toMatchObject({ dtlUpdateList }))
    await page.settle()
  }
  const typeFor = async (size: string, label: string, value: string) => {
    page.find(size).dispatchEvent(new Event('focusin', { bubbles: true }))
    await page.settle()
    await page.type(label, value)
  }
  await page.tap('上衣')
  await vi.waitFor(() => page.find('白 M'))
  await typeFor('白 M', '结算金额', '200')
  await answered({ skuId: 1, settlementAmount: '200' })
  await typeFor('白 L', '结算价', '39')
  await answered({ skuId: 2, settlementPrice: '39' })
  await page.tap('确定', '上衣')
  await page.type('白 L', '8')
  await answered({ skuId: 2, qty: 8 })
  await page.tap('确定', '选好了')
  expect(taken.mock.lastCall?.[0]).toMatchObject({
    modify: [
      { id: 1, qty: 5, settlementPrice: 40, settlementAmount: 200 },
      { id: 2, qty: 8, settlementPrice: 39, settlementAmount: 312 },
    ],
  })
})

test('a size that is set to 0 is deleted from a bill with prices, although the grid names no line', async () => {
  held = [...held, { ...skus[10][0], id: 88, qty: 4 } as unknown as SpecLine]
  const size = { skuId: 3, barCode: '693', sizeName: '均码', qty: 4, price: 10, discount: 1, settlementPrice: 10 }
  await open(
    { priced },
    { 'Priced/Grid': { colorDetail: [{ colorName: '黑', sizeDetail: [{ ...size, settlementAmount: 40 }] }] } },
  )
  await enter('长裤', { '黑 均码': '0' })
  await page.tap('选好了')
  expect(taken.mock.lastCall?.[0]).toMatchObject({ add: [], modify: [], delete: [{ id: 88, originQty: 4 }] })
})

test.each([
  ['between two warehouses', {}, '小字为调出仓库的库存'],
  ['of one warehouse', { inStockId: '' as const }, '小字为现有库存'],
])('the grid says whose stock it shows, and asks before it drops typed quantities: %s', async (_case, places, text) => {
  await open({}, {}, places)
  await page.tap('长裤')
  await vi.waitFor(() => expect(page.text()).toContain(text))
  await page.type('黑 均码', '3')
  await page.tap('关闭', '继续编辑', '确定')
  expect(page.find('长裤').closest('button')!.textContent).toContain('已选 3')
})

test('closing the grid asks before it drops a price, even if no quantity was typed', async () => {
  held = [...held, { ...skus[10][0], id: 88, qty: 4 } as unknown as SpecLine]
  const size = { skuId: 3, barCode: '693', sizeName: '均码', qty: 4, price: 10, discount: 1, settlementPrice: 10 }
  const colorDetail = [{ colorName: '黑', sizeDetail: [{ ...size, settlementAmount: 40 }] }]
  await open({ priced }, { 'Priced/Grid': { colorDetail }, 'Priced/Preview': { dtlUpdateList: [size] } })
  await page.tap('长裤')
  await vi.waitFor(() => page.find('黑 均码'))
  page.find('黑 均码').dispatchEvent(new Event('focusin', { bubbles: true }))
  await page.settle()
  await page.type('结算价', '8.5')
  await page.tap('关闭')
  page.find('刚才录入的内容还没有确定，放弃吗？')
})

test('a SKU on two lines of the bill is locked in the grid with prices, and shows their sum', async () => {
  const rows = [4, 6].map((qty, id) => ({ ...skus[10][0], id, qty, settlementAmount: qty * 10 }) as unknown as SpecLine)
  held = [...held, ...rows]
  const size = { skuId: 3, barCode: '693', sizeName: '均码', qty: 4, price: 10, discount: 1, settlementPrice: 10 }
  await open(
    { priced },
    { 'Priced/Grid': { colorDetail: [{ colorName: '黑', sizeDetail: [{ ...size, settlementAmount: 40 }] }] } },
  )
  await page.tap('长裤')
  await vi.waitFor(() => expect(page.text()).toContain('在单据中有多行明细的规格，请在单据中修改'))
  expect([page.text().includes('10'), page.text().includes('100.00')]).toEqual([true, true])
})

test("leaving the page asks first when the bill hasn't taken the goods that were entered", async () => {
  await open()
  await enter('长裤', { '黑 均码': '1' })
  await page.tap('选好了')
  void page.stack.back()
  await page.settle()
  expect(page.text()).toContain('数据未保存,是否退出')
  await page.tap('继续编辑')
  expect(page.stack.top?.route).toBe('pages/inv/addDtl/addDtl')
})

test('a second attempt replaces the quantity that the bill has by then, instead of adding to it', async () => {
  await open()
  await enter('长裤', { '黑 均码': '10' })
  await page.tap('选好了')
  expect(taken.mock.calls[0][0]).toMatchObject({ add: [{ skuId: 3, qty: 10 }], modify: [] })
  // A colleague has meanwhile entered six pieces of the same SKU.
  held = [...held, { ...skus[10][0], id: 88, qty: 6 } as unknown as SpecLine]
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 4000)
  await page.tap('选好了')
  await vi.waitFor(() => expect(taken).toHaveBeenCalledTimes(2))
  expect(taken.mock.calls[1][0]).toMatchObject({ add: [], modify: [{ id: 88, qty: 10, originQty: 6 }] })
})

test('the page closes when the user returns to it after the bill has taken the goods', async () => {
  await open()
  await enter('长裤', { '黑 均码': '1' })
  await page.tap('选好了')
  await page.stack.open('pages/scanTest/scanTest')
  events.emit('specSaveEnd')
  expect(page.stack.top?.route).toBe('pages/scanTest/scanTest')
  await page.stack.back()
  await page.settle()
  expect(page.stack.top?.route).toBe('test/bill')
})

test('goods with batches must be scanned, unless the bill takes them without a batch', async () => {
  const replies = { 'SkuManagement/GetProductDetail': { items: [{ ...skus[10][0], lotMgt: true }], totalCount: 1 } }
  await open({}, replies)
  await page.tap('长裤')
  expect((page.find('黑 均码') as HTMLInputElement).disabled).toBe(true)
  expect(page.text()).toContain('批次管理的商品，请扫描录入')
  page.close()
  await open({ isPassBatchAndUniqueVerify: true }, replies)
  await enter('长裤', { '黑 均码': '2' })
  await page.tap('选好了')
  expect(taken.mock.calls[0][0].add).toMatchObject([{ skuId: 3, qty: 2 }])
})

test("goods outside a count's limits can't be entered, because they would block the other goods", async () => {
  const item = { ...skus[10][0], brandId: 8, categoryId: 1 }
  await open({ limits: { brandId: 1, categoryId: '' } }, { 'SkuManagement/GetProductDetail': { items: [item] } })
  await page.tap('长裤')
  expect((page.find('黑 均码') as HTMLInputElement).disabled).toBe(true)
  expect(page.text()).toContain('新增的商品品牌不属于当前单据限定的品牌!')
})

test('a count without a network finds its goods on the device, and adds to the pieces of its zone', async () => {
  useLocalDatabase()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const stored = { groupId: 1, ...shirt, ouIds: [3, 4], lotMgt: false, uniqueMgt: false }
  await insertSql('product', [
    { ...stored, skuId: 1, barcode: '691', specName: '白 / M' },
    { ...stored, skuId: 2, barcode: '692', specName: '白 / L' },
    { ...stored, skuId: 4, productId: 11, productCode: 'X_1', productName: '别家上衣', ouIds: [13] },
  ])
  await insertSql(
    'stocktakingDetail',
    [
      ['A01', 7],
      ['A02', 9],
    ].map(([locationCode, firstQty]) => ({
      billCode: 'PD1',
      locationCode,
      skuId: 1,
      productId: 9,
      batchNo: '',
      firstQty,
    })),
  )
  await open(
    { emitKey: undefined, isLocalDatabase: true, billCode: 'PD1', locationCode: 'A01', status: null },
    { 'ProductManagement/GetListByCondition': undefined, 'BasParaConfig/GetParasByCodes': noConnection() },
    { id: 0, inOuId: '', billType: 20 },
  )
  await vi.waitFor(() => expect(page.text()).toContain('上衣'))
  expect(page.text()).not.toContain('别家')
  await page.tap('上衣')
  await vi.waitFor(() => expect(document.querySelector('.sku-grid input')).toBeTruthy())
  await page.type('白 M', '2')
  expect(page.text()).toContain('已有7')
  await page.tap('确定', '选好了')
  expect(page.stack.top?.route).toBe('test/bill')
  expect(taken.mock.calls[0]).toMatchObject([{ add: [{ skuId: 1, qty: 2 }], modify: [], delete: [] }])
  expect(storage.get('specResult')).toBeUndefined()
})

test('without an answer the grid uses only downloaded goods, because scanned ones may lack sizes', async () => {
  useLocalDatabase()
  await insertSql('product', { groupId: 1, ...shirt, skuId: 1, barcode: '691', specName: '白 / M', ouIds: '3' })
  const silent = { 'SkuManagement/GetProductDetail': noConnection() }
  await open({ emitKey: undefined, isLocalDatabase: true, billCode: 'PD1', status: null }, silent, { billType: 20 })
  await page.tap('上衣')
  await vi.waitFor(() => expect(page.text()).toContain('网络连接异常'))
  expect(document.querySelector('.sku-grid')).toBeNull()
  await insertSql('record', { tableName: 'product', stockId: 0 })
  await page.tap('上衣')
  await vi.waitFor(() => expect(document.querySelector('.sku-grid input')).toBeTruthy())
})
