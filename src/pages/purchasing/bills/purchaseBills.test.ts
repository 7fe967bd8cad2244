import { expect, test, vi } from 'vitest'
import type { BillLine } from '@/bills/lines'
import type { ScanRow, TipsQuestion } from '@/bills/questions'
import { events } from '@/platform'
import { noConnection, refused, type Sent } from '#test/openPage'
import { CurrentShop, lines, open, openMore, page, replies, sku, stockIn } from '#test/purchaseBill'
import { storage } from '#test/storage'
import './PurchaseBill.vue'

test('an order with unpriced goods is sent for review only after a confirmation', async () => {
  const bad = {
    isSuccess: true,
    checkBillPriceOutputs: [{ barCode: '6900001', retailPrice: 129, orgTaxSettlementPrice: 0 }],
  }
  const Send = ({ fields }: { fields: Record<string, unknown> }) => [
    fields.isUserMakeSurePrice ? { isSuccess: true } : bad,
  ]
  await open('purchaseOrder', { replies: { ...replies('ScmPoManager'), 'ScmPoManager/Send': Send } })
  await page.tap('送审', '确定')
  expect(page.text()).toContain('以下条码结算价为0或等于零售价')
  await page.tap('继续送审')
  await vi.waitFor(() =>
    expect(page.sent('ScmPoManager/Send')).toMatchObject([
      { ids: [57], moduleUrl: 'purchaseOrder', isUserMakeSurePrice: false },
      { isUserMakeSurePrice: true },
    ]),
  )
  expect(page.stack.top?.route).toContain('purchaseOrderDetail')
})

test('ten pieces typed where eight are allowed become eight with a message, and eight are saved', async () => {
  await open('purchaseStockIn', { replies: stockIn() })
  await vi.waitFor(() => page.find('可入库数量 3'))
  await page.type('6900001', '10')
  await vi.waitFor(() => page.find('结算价 49.00'))
  expect(page.text()).toContain('最多 8 件，多出 2 件')
  expect(page.text()).toContain('可入库数量 0')
  await page.type('6900001', '0')
  expect(page.text()).toContain('每行至少 1 件，没有的商品请删除')
  await page.type('6900001', '8')
  await page.tap('保存')
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([
    { invPurchaseId: 57, isScanCode: false, detail: [{ id: 1, skuId: 101, qty: 8, isChange: true }] },
  ])
})

test('a line that was loaded with 0 pieces can return to 0, and any other line keeps at least 1', async () => {
  const allowed = [1, 2].map((id) => ({ skuId: 100 + id, arrivalOrderDtlId: 40 + id, qty: 3 }))
  await open('purchaseStockIn', {
    replies: stockIn({ 'InvPurchaseInManagement/QueryArrivalSKUQtyById': allowed }),
  })
  await page.type('6900002', '3')
  await page.type('6900002', '0')
  expect(page.text()).not.toContain('每行至少 1 件')
  await page.type('6900001', '0')
  await page.tap('保存')
  const [{ detail }] = page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')
  expect((detail as BillLine[]).map(({ id, qty }) => [id, qty])).toEqual([
    [1, 1],
    [2, 0],
  ])
})

test('a discount by a product’s total shows on all sizes at once, and only typed lines are saved', async () => {
  const rows = [101, 102].map((skuId) => ({ skuId, discount: 0.9, settlementPrice: 46.8, settlementAmount: 46.8 }))
  await open('purchaseStockIn', {
    replies: stockIn({ 'InvPurchaseInManagement/PreModSupDisByApp': { dtlUpdateList: rows } }),
  })
  await page.type('6900001', '6')
  await vi.waitFor(() => expect(page.text().match(/结算价 46.80/g)).toHaveLength(2))
  expect(page.sent('InvPurchaseInManagement/PreModSupDisByApp')).toMatchObject([
    { skuIds: [101, 102], dtlUpdateList: [{ skuId: 101, qty: 6 }] },
  ])
  await page.tap('保存')
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([{ detail: [{ skuId: 101 }] }])
})

test('a SKU from two orders keeps both prices, and only the last typed product is recalculated', async () => {
  const preview = 'InvPurchaseInManagement/PreModSupDisByApp'
  const { items, totalCount } = lines(
    { ...sku(1, 5), settlementAmount: 260 },
    { ...sku(1, 3), id: 3, arrivalOrderDtlId: 0, settlementPrice: 45, settlementAmount: 135 },
  )
  const other = { productId: 10, productCode: 'T2', productName: '长裤', skuDtl: [sku(2, 1)] }
  const found = { ...items[0], productDtl: [...items[0].productDtl, other] }
  await open('purchaseStockIn', {
    replies: stockIn({
      'InvPurchaseInManagement/GetListByApp': { items: [found], totalCount: totalCount + 1 },
      [preview]: {
        dtlUpdateList: [101, 102].map((skuId) => ({ skuId, discount: 1, settlementPrice: 52, settlementAmount: 104 })),
      },
      'InvPurchaseInManagement/QueryArrivalSKUQtyById': [{ skuId: 102, arrivalOrderDtlId: 42, qty: 3 }],
    }),
  })
  await page.type('6900001', '6')
  await vi.waitFor(() => expect(page.sent('InvPurchaseInManagement/GetTotalOfBillByApp')).toHaveLength(1))
  await page.type('6900002', '2')
  await vi.waitFor(() => expect(page.sent('InvPurchaseInManagement/GetTotalOfBillByApp')).toHaveLength(2))
  expect(page.sent(preview)).toMatchObject([{ skuIds: [101] }, { skuIds: [102] }])
  await page.tap('保存')
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([
    {
      detail: [
        { id: 3, qty: 6, settlementPrice: 45, settlementAmount: 270 },
        { id: 2, qty: 2, settlementPrice: 52, settlementAmount: 104 },
      ],
    },
  ])
})

test('a price that arrives too late for its quantity is requested again if that is typed again', async () => {
  const preview = 'InvPurchaseInManagement/PreModSupDisByApp'
  let answer = (_rows: object) => {}
  await open('purchaseStockIn', { replies: stockIn({ [preview]: () => new Promise((done) => (answer = done)) }) })
  const asked = (times: number) => vi.waitFor(() => expect(page.sent(preview)).toHaveLength(times))
  const rows = { dtlUpdateList: [{ skuId: 101, discount: 0.9, settlementPrice: 46.8, settlementAmount: 280.8 }] }
  await page.type('6900001', '6')
  await asked(1)
  await page.type('6900001', '7')
  answer(rows)
  await page.settle()
  await page.type('6900001', '6')
  await asked(2)
  answer(rows)
  await vi.waitFor(() => page.find('结算价 46.80'))
})

test('a quantity that is typed again and saved at once is sent with the matching amount', async () => {
  await open('purchaseStockIn', { replies: stockIn() })
  await page.type('6900001', '8')
  await vi.waitFor(() => page.find('结算价 49.00'))
  await page.type('6900001', '2')
  await page.tap('保存')
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([
    { detail: [{ qty: 2, settlementPrice: 49, settlementAmount: 98 }] },
  ])
})

test("a stock-in's amount that wasn't updated with its lines can be updated again", async () => {
  const update = 'InvPurchaseInManagement/UpdateAmount'
  await open('purchaseStockIn', { replies: stockIn({ [update]: noConnection() }) })
  await page.type('6900001', '6')
  await page.tap('保存')
  await vi.waitFor(() => page.find('明细已保存，但金额可能没有更新'))
  page.replies[update] = refused('单据已送审')
  await page.tap('重试')
  await vi.waitFor(() => page.find('单据已送审'))
  // Another try can't help against a refusal.
  expect(page.text()).not.toContain('重试')
  expect(page.sent(update)).toHaveLength(2)
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toHaveLength(1)
})

test('a refused save names the goods, keeps the typed quantity, and never affects another bill', async () => {
  const over = {
    isSuccess: false,
    checkInQtyValidityOutPuts: [{ barCode: '6900001', productCode: 'T1', inQty: 7, okInQty: 6, difference: 1 }],
  }
  await open('purchaseStockIn', { replies: stockIn({ 'InvPurchaseInManagement/CreateOrUpdateByApp': over }) })
  await vi.waitFor(() => page.find('可入库数量 3'))
  await page.type('6900001', '7')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('入库数量大于可入库数量'))
  expect((storage.get('stockStorageSetting') as TipsQuestion | undefined)?.hasConfirm ?? false).toBe(false)
  await page.tap('返回')
  expect(page.text()).toContain('可入库数量 1')
})

test('a user who may create bills but not change them reads why a saved one is closed', async () => {
  const rights = { Create: true, Update: false }
  await open('purchaseOrder', {
    replies: { ...replies('ScmPoManager'), 'ModuleManagement/GetButtonPermission': rights },
  })
  expect(page.text()).toContain('没有修改权限，商品请由有权限的同事录入')
})

test('pieces that get another batch are added to its line, even if that isn’t loaded yet', async () => {
  const service = 'InvPurchaseReturnOutManagement'
  const inBatch = (id: number, qty: number, batchNo: string) => ({ ...sku(1, qty), id, batchNo })
  const [opened, unseen] = [inBatch(1, 5, 'B1'), inBatch(2, 4, 'B2')]
  await open('purchaseStockOut', {
    replies: {
      ...replies(service),
      [`${service}/GetListByApp`]: ({ fields }: { fields: { productCodeOrName: string } }) => ({
        ...lines(...(fields.productCodeOrName ? [opened, unseen] : [opened])),
        totalCount: 2,
      }),
      [`${service}/CreateOrUpdateByApp`]: { isSuccess: true },
      [`${service}/UpdateNew`]: { purROBas: { id: 57 } },
    },
  })
  const modifyItem = { ...opened, productCode: 'T1', originQty: 5 }
  await page.stack.open('pages/inv/selectBatch/selectBatch')
  storage.set('selectBatchResult', { data: [{ batchNo: 'B2', nowQty: 5, billId: 0 }], modifyItem })
  await page.stack.back()
  await vi.waitFor(() => expect(page.sent(`${service}/UpdateNew`)).toHaveLength(1))
  expect([page.sent(`${service}/CreateOrUpdateByApp`), page.sent(`${service}/UpdateNew`)]).toMatchObject([
    [
      {
        detail: [
          { id: 2, batchNo: 'B2', qty: 9 },
          { id: 1, batchNo: 'B1', qty: 0 },
        ],
      },
    ],
    [{ invPurchaseReturnOutDtlDeleteList: [1] }],
  ])
})

test.each([
  ['purchaseDelivery', 'ScmArrivalOrderManager', true],
  ['purchaseStockIn', 'InvPurchaseInManagement', false],
])('a %s that came from another system can be counted anew', async (kind, service, isScanned) => {
  await open(kind, { replies: replies(service, { extSbillType: 4, sourceBillNo: 'DH1', arrivalDate: '2026-01-01' }) })
  expect(page.text().includes('扫描')).toBe(isScanned)
  await openMore('更多')
  page.find('清除数量')
})

test('a typed quantity doesn’t wipe out what a colleague has scanned meanwhile', async () => {
  await open('purchaseStockIn', { replies: stockIn() })
  await page.tap('增加')
  page.replies['InvPurchaseInManagement/Get'] = {
    ...(page.replies['InvPurchaseInManagement/Get'] as object),
    modifiedTime: '2',
    modifiedBy: '王强',
  }
  await page.tap('保存')
  page.find('王强 刚刚修改了这张单据。您的修改还在，请核对后再保存。')
  await page.tap('确定')
  expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toEqual([])
})

test('saving an order that a colleague has deleted says so, even if the service answers nothing', async () => {
  await open('purchaseOrder', { replies: replies('ScmPoManager') })
  await page.type('6900001', '6')
  page.replies['ScmPoManager/Get'] = null
  await page.tap('保存')
  await vi.waitFor(() => page.find('记录不存在或已被删除'))
  expect(page.sent('ScmPoManager/CreateOrUpdateByApp')).toEqual([])
})

test('a colleague’s pieces are shown before review, but not the user’s own, divided into batches', async () => {
  const service = 'ScmReturnOrderManager'
  const batches = (...pieces: number[]) => {
    const rows = pieces.map((qty, at) => ({ ...sku(1, qty), id: at + 1, batchNo: `B${at + 1}` }))
    const sum = pieces.reduce((one, other) => one + other)
    return { totalCount: 1, items: [{ ...lines(...rows).items[0], sum }] }
  }
  await open('purchaseReturn', {
    replies: {
      ...replies(service),
      [`${service}/GetListByApp`]: batches(0, 0),
      [`${service}/CreateOrUpdateByApp`]: null,
      [`${service}/Send`]: [{ isSuccess: true }],
    },
  })
  const scanned = { skuId: 101, barcode: '6900001', qty: 9, productName: '纯棉上衣' } as unknown as ScanRow
  page.replies[`${service}/GetListByApp`] = batches(7, 2)
  events.emit('fastSave', [scanned], '')
  await vi.waitFor(() => expect(page.text()).toContain('明细 9'))
  page.replies[`${service}/GetListByApp`] = batches(7, 3)
  await page.tap('送审')
  expect(page.text()).toContain('纯棉上衣 白 / M B2 2 → 3')
  expect(page.text()).not.toContain('0 → 7')
  expect(page.sent(`${service}/Send`)).toEqual([])
})

test('the total matches the typed quantity, even after a colleague has added pieces', async () => {
  await open('purchaseStockIn', { replies: stockIn() })
  await page.tap('增加')
  Object.assign(page.replies, {
    'InvPurchaseInManagement/Get': {
      ...(page.replies['InvPurchaseInManagement/Get'] as object),
      modifiedTime: '2',
      modifiedBy: '王强',
    },
    'InvPurchaseInManagement/GetListByApp': lines(sku(1, 5), sku(2, 1)),
    'InvPurchaseInManagement/GetTotalOfBillByApp': { orgTaxSettlementAmount: 364, taxAmount: 41.88, qty: 7 },
  })
  await page.tap('保存', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('¥364.00'))
})

test('approving an order first shows what a colleague has changed since it was opened', async () => {
  await open('purchaseOrder', {
    replies: { ...replies('ScmPoManager', { status: 1 }), 'ScmPoManager/Audit': [{ isSuccess: true }] },
  })
  page.replies['ScmPoManager/GetListByApp'] = lines(sku(1, 1005), sku(2, 0))
  await page.tap('审核', '确定')
  expect(page.text()).toContain('纯棉上衣 白 / M 5 → 1005')
  // The colleague changes the bill again while the dialog is open.
  page.replies['ScmPoManager/GetListByApp'] = lines(sku(1, 1005), sku(2, 7))
  await page.tap('仍然审核')
  await vi.waitFor(() => expect(page.text()).toContain('纯棉上衣 白 / L 0 → 7'))
  expect(page.sent('ScmPoManager/Audit')).toEqual([])
  await page.tap('仍然审核')
  await vi.waitFor(() => expect(page.sent('ScmPoManager/Audit')).toHaveLength(1))
})

test.each([
  ['zeroQtyBarCodes', ['6900003']],
  ['checkInQtyValidityOutPuts', [{ barCode: '6900003', inQty: 3, okInQty: 1 }]],
])('goods that keep a bill from being sent are named, even if they are further down: %s', async (list, rows) => {
  const [shirts] = lines(sku(1, 5)).items
  const trousers = { ...shirts.productDtl[0], productId: 10, productName: '长裤', skuDtl: [sku(3, 3)] }
  await open('purchaseStockIn', {
    replies: stockIn({
      'InvPurchaseInManagement/GetListByApp': ({ fields }: Sent) => ({
        totalCount: 2,
        items: [fields.skipCount ? { ...shirts, productDtl: [trousers] } : shirts],
      }),
      'InvPurchaseInManagement/Send': [{ isSuccess: false, [list]: rows }],
    }),
  })
  await page.tap('送审')
  await vi.waitFor(() => page.find('长裤 白 / XL'))
})

test('taking over the ordered quantities asks first if a colleague has counted the arrival', async () => {
  const service = 'ScmArrivalOrderManager'
  const {
    items: [found],
  } = lines(sku(1, 0))
  await open('purchaseDelivery', {
    replies: {
      ...replies(service),
      [`${service}/GetListByApp`]: { totalCount: 1, items: [{ ...found, sum: 0 }] },
      [`${service}/SetQtyFromSourceBillDtl`]: { isSuccess: true },
    },
  })
  page.replies[`${service}/GetListByApp`] = { totalCount: 1, items: [{ ...lines(sku(1, 4)).items[0], sum: 4 }] }
  await page.tap('取来源数量')
  expect(page.text()).toContain('纯棉上衣 白 / M 0 → 4')
  await page.tap('先看一看')
  expect(page.sent(`${service}/SetQtyFromSourceBillDtl`)).toEqual([])
})

test('a batch from a label’s code is saved on all goods without one, after the typed quantity', async () => {
  const {
    items: [found],
  } = lines({ ...sku(1, 5), batchNo: 'B1' }, sku(2, 4))
  const shirts = found.productDtl.map((product) => ({ ...product, lotMgt: true }))
  const trousers = { ...shirts[0], productId: 10, productCode: 'J1', productName: '长裤', skuDtl: [sku(3, 1)] }
  const answer = ({ fields }: { fields: { skipCount: number; productCodeOrName: string } }) => ({
    totalCount: fields.productCodeOrName ? 1 : 2,
    items: [{ ...found, productDtl: fields.skipCount ? [trousers] : shirts }],
  })
  const parameters = { Sys_batchmanagement: '1', Sys0035: '2', Sys0036: '9' }
  await open('purchaseStockIn', {
    replies: stockIn({
      'InvPurchaseInManagement/GetListByApp': answer,
      'BasParaConfig/GetParasByCodes': Object.entries(parameters).map(([paraCode, paraValue]) => ({
        paraCode,
        paraValue,
      })),
    }),
  })
  const search = document.querySelector<HTMLInputElement>('.search input')!
  search.value = '6900001'
  search.form!.dispatchEvent(new Event('submit', { cancelable: true }))
  await page.settle()
  await page.type('6900001', '6')
  await openMore('更多')
  await page.tap('统一批次')
  // Some batch numbers are as long as a label's code.
  await page.type('批次', 'LOT-2027-03')
  expect(document.querySelector<HTMLInputElement>('.sheet input')?.value).toBe('LOT-2027-03')
  // These goods are neither among those searched for, nor among the first of the bill.
  await page.type('批次', '6900003B7')
  await page.tap('今天', '确定')
  await vi.waitFor(() =>
    expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([
      { detail: [{ id: 1, qty: 6 }] },
      {
        detail: [
          { id: 2, batchNo: 'B7' },
          { id: 3, batchNo: 'B7' },
        ],
      },
    ]),
  )
})

test.each([
  [31, true],
  [32, false],
])(
  'goods bought by head office have batches if the company that stores them uses batches: %s',
  async (stockOuId, has) => {
    const { items, totalCount } = lines(sku(1, 5))
    const [product] = items[0].productDtl
    await open('purchaseStockIn', {
      replies: {
        ...replies('InvPurchaseInManagement', { stockOuId }),
        'InvPurchaseInManagement/GetListByApp': {
          items: [{ ...items[0], productDtl: [{ ...product, lotMgt: true }] }],
          totalCount,
        },
        'BasParaConfig/GetParasByCodes': ({ fields }: Sent) => [
          { paraCode: 'Sys_batchmanagement', paraValue: Number(fields.ouId) === 31 ? '1' : '0' },
        ],
      },
    })
    await openMore('更多')
    expect(page.text().includes('统一批次')).toBe(has)
  },
)

test.each([
  ['', true],
  ['1', true],
  ['0', false],
])('with CG0007 set to "%s", goods may cost more than their price: %s', async (paraValue, takesMarkup) => {
  await open('purchaseOrder', {
    replies: { ...replies('ScmPoManager'), 'BasParaConfig/GetParasByCodes': [{ paraCode: 'CG0007', paraValue }] },
  })
  await page.tap('添加商品')
  expect(storage.get('specConfig')).toMatchObject({ priced: { takesMarkup } })
})

test('a stock-in that has all pieces of its source can be counted anew if the user agrees', async () => {
  const service = 'InvPurchaseInManagement'
  const answer = (qty: number) => {
    const { items, totalCount } = lines(sku(1, qty))
    return { items: [{ ...items[0], sum: qty, qty, canInQty: 5 - qty }], totalCount }
  }
  await open('purchaseStockIn', {
    replies: stockIn({
      [`${service}/GetListByApp`]: answer(5),
      [`${service}/SetQtyZeroBillDtl`]: () => {
        page.replies[`${service}/GetListByApp`] = answer(0)
        return { isSuccess: true }
      },
    }),
  })
  await page.tap('扫描', '清除并清点')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test('a search without results doesn’t make a bill look empty, and ends before goods are added', async () => {
  const list = 'InvPurchaseInManagement/GetListByApp'
  const answer = ({ fields }: { fields: { productCodeOrName: string } }) =>
    fields.productCodeOrName ? null : { ...lines(sku(1, 5)), totalCount: 3 }
  await open('purchaseStockIn', { replies: stockIn({ [list]: answer }) })
  const search = async (text: string) => {
    const input = document.querySelector<HTMLInputElement>('.search input')!
    input.value = text
    input.form!.dispatchEvent(new Event('submit', { cancelable: true }))
    await page.settle()
  }
  await search('6900001')
  expect(page.text()).not.toContain('取来源数量')
  // If the whole bill can't be loaded, the search result isn't taken for it.
  page.replies[list] = noConnection()
  await search('')
  expect(document.querySelector<HTMLInputElement>('.search input')?.value).toBe('6900001')
  page.replies[list] = answer
  await openMore('更多')
  await page.tap('取来源数量')
  // The dialog is shown with the whole bill in view, not with the search result.
  expect(page.sent(list).at(-1)).toMatchObject({ productCodeOrName: '' })
  await page.tap('确认获取来源单数量？', '取消', '扫描')
  expect(page.sent(list).at(-1)).toMatchObject({ productCodeOrName: '' })
})

test.each([
  ['at once', undefined, []],
  ['after a reload', 'windowName', []],
  ['in the window after a crash', '', ['继续填写']],
])(
  'typed quantities and changed header fields are both saved, each by its own call, %s',
  async (_case, ownName, taps) => {
    let saves = 0
    const header = {
      deliveryDate: '2027-01-05T00:00:00Z',
      purchaseTypeId: 7,
      priceModeId: 21,
      amountComputationModeId: 1,
    }
    const order = replies('ScmPoManager', header)
    const answers = {
      ...order,
      // Every save changes the bill's time stamp.
      'ScmPoManager/Get': () => ({ ...(order['ScmPoManager/Get'] as object), modifiedTime: `save ${saves}` }),
      'ScmPoManager/CreateOrUpdateByApp': () => void saves++,
      'ScmPoManager/Update': { id: 57 },
    }
    await open('purchaseOrder', { replies: answers })
    await page.type('6900001', '6')
    await openMore('更多')
    await page.tap('更多信息')
    await page.type('备注', '加急')
    await page.tap('确定')
    if (ownName !== undefined) {
      window.dispatchEvent(new Event('pagehide'))
      const names = [`typed:bill ${page.stack.top!.address}`, ownName].filter(Boolean)
      const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
      page.close()
      await open('purchaseOrder', { replies: answers, storage: { CurrentShop, ...left } })
    }
    await page.tap(...taps, '保存')
    await vi.waitFor(() =>
      expect(page.sent('ScmPoManager/Update')).toMatchObject([
        { id: 57, remark: '加急', billCode: 'CD57', modifiedTime: 'save 1' },
      ]),
    )
    expect(page.sent('ScmPoManager/CreateOrUpdateByApp')).toMatchObject([
      { scmPoId: 57, isScanCode: false, detail: [{ id: 1, qty: 6 }] },
    ])
  },
)

test("a bill that can't be sent for review is loaded again, and the reason is shown", async () => {
  await open('purchaseOrder', {
    replies: {
      ...replies('ScmPoManager'),
      'ScmPoManager/Send': [{ isSuccess: false, result: '单据已被其他用户送审' }],
    },
  })
  await page.tap('送审', '确定')
  // The bill is loaded when it is opened, when it is checked for changes, and once more now.
  await vi.waitFor(() => expect(page.sent('ScmPoManager/Get')).toHaveLength(3))
  await vi.waitFor(() => expect(page.text()).toContain('单据已被其他用户送审'))
})

test('an arrival whose creation got no answer is found in its order and not created twice', async () => {
  const arrivals = [{ id: 70, billCode: 'DH70' }]
  const answers = replies('ScmPoManager', { status: 4 })
  await open('purchaseOrder', {
    replies: {
      ...answers,
      ...replies('ScmArrivalOrderManager'),
      'ModuleManagement/GetButtonPermission': {},
      'ScmPoManager/JointSearchArrivalOrder': () => [...arrivals],
      'ScmPoManager/Circulation': () => (arrivals.push({ id: 71, billCode: 'DH71' }), noConnection()),
    },
  })
  await page.tap('流转')
  ;[...document.querySelectorAll<HTMLElement>('[role=dialog] button, [role=alertdialog] button')]
    .find((button) => button.textContent?.trim() === '流转')!
    .click()
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('purchaseDeliveryDetail?id=71'))
  expect(page.sent('ScmPoManager/Circulation')).toHaveLength(1)
})

test("an order offers yesterday's unconfirmed arrival until the user chooses it or makes another", async () => {
  const lost = { note: { known: [] }, at: Date.now() - 86_400_000 }
  await open('purchaseOrder', {
    storage: { 'attempt:circulation:purchaseOrder:57': lost },
    replies: {
      ...replies('ScmPoManager', { status: 4 }),
      ...replies('ScmArrivalOrderManager'),
      'ModuleManagement/GetButtonPermission': {},
      'ScmPoManager/JointSearchArrivalOrder': [{ id: 70, billCode: 'DH70' }],
      'ScmPoManager/Circulation': { isSuccess: true, id: 72 },
    },
  })
  await page.tap('流转', '流转')
  await vi.waitFor(() => page.find('再流转一次'))
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await page.settle()
  await page.tap('流转', '流转', '再流转一次')
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('purchaseDeliveryDetail?id=72'))
})

test('a user who sends and audits a stock-in is told that each step has succeeded', async () => {
  const service = 'InvPurchaseInManagement'
  let status = 0
  const step = (reply: object) => () => (status++, [{ isSuccess: true, ...reply }])
  const answers = replies(service)
  await open('purchaseStockIn', {
    replies: {
      ...answers,
      [`${service}/Get`]: () => ({ ...(answers[`${service}/Get`] as object), status }),
      [`${service}/Send`]: step({}),
      [`${service}/Audit`]: step({ result: '审核成功，已入库' }),
      'Audit/CheckAuditPermission': { succeeded: true },
    },
  })
  await page.tap('送审')
  await vi.waitFor(() => page.find('送审成功'))
  await page.tap('审核', '确定')
  await vi.waitFor(() => page.find('审核成功，已入库'))
})

test("a stock-in isn't reported as sent when the service answers 送审 with nothing", async () => {
  const service = 'InvPurchaseInManagement'
  await open('purchaseStockIn', { replies: { ...replies(service), [`${service}/Send`]: null } })
  await page.tap('送审')
  await vi.waitFor(() => expect(page.sent(`${service}/Get`).length).toBeGreaterThan(1))
  expect(page.text()).not.toContain('送审成功')
})

test("继续 after an allowed shortage repeats the refused save once, and doesn't send the bill", async () => {
  const service = 'InvPurchaseReturnOutManagement'
  const shortage = { isSuccess: false, checkStockOutputs: [{ barCode: '6900001', qty: 7, invQty: 6 }] }
  let isStrict = true
  const save = ({ fields }: { fields: Record<string, unknown> }) =>
    fields.isUserMakeSure && !isStrict ? { isSuccess: true } : shortage
  await open('purchaseStockOut', {
    replies: {
      ...replies(service, { sourceBillNo: 'CT1' }),
      [`${service}/GetListByApp`]: lines({ ...sku(1, 5), returnOrderDtlId: 41 }),
      'BasParaConfig/GetParasByCodes': [
        { paraCode: 'Sys0011', paraValue: '4' },
        { paraCode: 'KC0004', paraValue: '1' },
      ],
      [`${service}/QueryReturnOrderSKUQtyById`]: [{ skuId: 101, returnOrderDtlId: 41, qty: 9 }],
      [`${service}/CreateOrUpdateByApp`]: save,
    },
  })
  await vi.waitFor(() => page.find('可出库数量 9'))
  await page.type('6900001', '7')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('是否继续退货出库'))
  await page.tap('继续')
  // The service still refuses the return.
  await vi.waitFor(() => expect(page.text()).toContain('不允许退货出库'))
  await page.stack.back()
  isStrict = false
  await page.tap('保存', '继续')
  await vi.waitFor(() =>
    expect(page.sent(`${service}/CreateOrUpdateByApp`).slice(2)).toMatchObject([
      { detail: [{ qty: 7 }] },
      { isUserMakeSure: true, detail: [{ qty: 7 }] },
    ]),
  )
  expect(page.sent(`${service}/Send`)).toEqual([])
})

test('an arrival that names no order offers 取来源数量, and shows why the service refuses it', async () => {
  const service = 'ScmArrivalOrderManager'
  await open('purchaseDelivery', {
    replies: {
      ...replies(service),
      [`${service}/SetQtyFromSourceBillDtl`]: { isSuccess: false, result: '来源单已终止' },
    },
  })
  await openMore('更多')
  await page.tap('取来源数量', '确定')
  await vi.waitFor(() => expect(page.text()).toContain('来源单已终止'))
  expect(page.text()).not.toContain('获取成功')
})

test('a return leads from the warehouse to the supplier, and shows prices with all their decimals', async () => {
  const service = 'ScmReturnOrderManager'
  await open('purchaseReturn', {
    replies: { ...replies(service), [`${service}/GetListByApp`]: lines({ ...sku(1, 5), price: 0.035 }) },
  })
  page.find('中心仓 → 华美制衣')
  page.find('单价 0.035')
  page.find('结算价 52.00')
})

test.each([
  ['purchaseReturn', 'ScmReturnOrderManager', '库存和欠款以采购退货出库单为准'],
  ['purchaseDelivery', 'ScmArrivalOrderManager', '库存和欠款以采购入库单为准'],
  ['purchaseOrder', 'ScmPoManager', ''],
  ['purchaseStockOut', 'InvPurchaseReturnOutManagement', ''],
])('a %s in effect names the next bill if that is the one that moves its goods', async (kind, service, text) => {
  await open(kind, { replies: replies(service, { status: 4 }) })
  await vi.waitFor(() => page.find('已生效'))
  expect(page.text().match(/库存和欠款.*?为准/)?.[0] ?? '').toBe(text)
})

test('after a refused save the total still matches the typed quantities', async () => {
  const service = 'ScmPoManager'
  await open('purchaseOrder', {
    replies: { ...replies(service), [`${service}/CreateOrUpdateByApp`]: refused('本月已结账') },
  })
  await page.type('6900001', '50')
  await vi.waitFor(() => expect(page.text()).toContain('416.00'))
  await page.tap('保存')
  expect(page.text()).toContain('本月已结账')
  expect(page.text()).toContain('416.00')
})

test('after a reload the total still matches the typed quantities', async () => {
  await open('purchaseOrder', { replies: replies('ScmPoManager') })
  await page.tap('增加')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:bill ${page.stack.top!.address}`]
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  await open('purchaseOrder', { replies: replies('ScmPoManager'), storage: { CurrentShop, ...left } })
  expect(page.text()).toContain('¥520.00')
  // The back end calculates with the typed quantity.
  await vi.waitFor(() => expect(page.text()).toContain('¥416.00'))
})

test("an order can't be sent before its photo is uploaded, because the save would lose the photo", async () => {
  const answers = { ...replies('ScmPoManager'), 'ImageUpload/UploadImage': noConnection() }
  await open('purchaseOrder', { replies: answers })
  await openMore('更多')
  await page.tap('图片')
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['a'], 'a.jpg')] })
  input.dispatchEvent(new Event('change'))
  await vi.waitFor(() => page.find('重试'))
  await page.tap('送审')
  expect(page.text()).toContain('还有文件没有上传')
  expect(page.sent('ScmPoManager/Send')).toEqual([])
})

test('统一数量 gives each size at most its open quantity, also a size that has just been loaded', async () => {
  const service = 'InvPurchaseReturnOutManagement'
  const line = (id: number) => ({ ...sku(id, 0), returnOrderDtlId: 40 + id })
  await open('purchaseStockOut', {
    replies: {
      ...replies(service, { sourceBillNo: 'CT1' }),
      [`${service}/GetListByApp`]: ({ fields }: { fields: { skipCount: number } }) => ({
        ...lines(line(fields.skipCount ? 2 : 1)),
        totalCount: 2,
      }),
      [`${service}/QueryReturnOrderSKUQtyById`]: [1, 2].map((id) => ({
        skuId: 100 + id,
        returnOrderDtlId: 40 + id,
        qty: 3,
      })),
      [`${service}/CreateOrUpdateByApp`]: { isSuccess: true },
    },
  })
  await vi.waitFor(() => page.find('可出库数量 3'))
  await openMore('更多 纯棉上衣')
  expect(page.find('统一数量')).toHaveProperty('disabled', true)
  await page.type('每个规格', '10')
  await page.tap('统一数量', '保存')
  expect(page.sent(`${service}/CreateOrUpdateByApp`)).toMatchObject([{ detail: [{ qty: 3 }, { qty: 3 }] }])
})
