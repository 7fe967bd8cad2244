import { expect, test, vi } from 'vitest'
import type { BillLine } from '@/bills/lines'
import type { ScanRow, TipsQuestion } from '@/bills/questions'
import { plainDay } from '@/common'
import { events, shownToast } from '@/platform'
import { noConnection, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import {
  contact,
  supplierUser,
  CurrentShop,
  sku,
  lines,
  replies,
  page,
  openAt,
  open,
  openMore,
} from '#test/purchaseBill'
import { storage } from '#test/storage'
import '@/select/SelectPage.vue'
import './PurchaseBill.vue'
import './PurchaseList.vue'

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

const stockIn = (more: Replies = {}) => ({
  ...replies('InvPurchaseInManagement', { sourceBillNo: 'DH1' }),
  'InvPurchaseInManagement/PreModSupDisByApp': {
    dtlUpdateList: [{ skuId: 101, discount: 0.95, settlementPrice: 49, settlementAmount: 392 }],
  },
  'InvPurchaseInManagement/QueryArrivalSKUQtyById': [{ skuId: 101, arrivalOrderDtlId: 41, qty: 3 }],
  'InvPurchaseInManagement/CreateOrUpdateByApp': { isSuccess: true },
  'InvPurchaseInManagement/UpdateAmount': null,
  ...more,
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

test('a remark of the service on saved goods is shown', async () => {
  const answer = { isSuccess: true, result: '6900001 超过订单数量，已按到货单入库' }
  await open('purchaseStockIn', { replies: stockIn({ 'InvPurchaseInManagement/CreateOrUpdateByApp': answer }) })
  events.emit('fastSave', [{ skuId: 101, barcode: '6900001', qty: 1 } as ScanRow], '')
  await vi.waitFor(() => page.find(answer.result))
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

test('scanned goods that are refused are named, even if the bill has no line for them', async () => {
  const over = {
    isSuccess: false,
    checkInQtyValidityOutPuts: [{ barCode: '6900009', productCode: 'T9', inQty: 1, okInQty: 0, difference: 1 }],
  }
  await open('purchaseStockIn', { replies: stockIn({ 'InvPurchaseInManagement/CreateOrUpdateByApp': over }) })
  const coat = {
    skuId: 109,
    qty: 1,
    barcode: '6900009',
    productName: '羊毛大衣',
    specName: '黑 / L',
  } as unknown as ScanRow
  events.emit('fastSave', [coat], '')
  await vi.waitFor(() => expect(page.text()).toContain('羊毛大衣'))
  expect(page.text()).toContain('黑 / L')
})

test('a refused unique code is shown with its goods and their size', async () => {
  const service = 'InvPurchaseInManagement'
  await open('purchaseStockIn', {
    replies: stockIn({
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
      [`${service}/CreateOrUpdateByApp`]: refused('唯一码 U9 已入库'),
    }),
  })
  const coat = { skuId: 109, qty: 1, barcode: '6900009', productName: '羊毛大衣', specName: '黑 / L' }
  events.emit('fastSave', [{ ...coat, productUniqueCode: ['U9'] } as unknown as ScanRow], '')
  await vi.waitFor(() => expect(page.text()).toMatch(/羊毛大衣 黑 \/ L\s*唯一码 U9 已入库/))
})

test.each([
  ['purchaseStockIn', 'InvPurchaseInManagement', 'purchaseInId'],
  ['purchaseStockOut', 'InvPurchaseReturnOutManagement', 'purchaseReturnOutId'],
])("a unique code is taken off a %s with its piece, and this isn't called a colleague's change", async (...of) => {
  const [kind, service, billKey] = of
  const codes = [7, 8].map((id) => ({ id, productUniqueCode: `U${id}` }))
  await open(kind, {
    replies: {
      ...replies(service),
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
      [`${service}/GetListByApp`]: () => {
        const [found] = lines(sku(1, codes.length)).items
        const productDtl = [{ ...found.productDtl[0], isUnique: true }]
        return { items: [{ ...found, productDtl, sum: codes.length, qty: codes.length }], totalCount: 1 }
      },
      [`${service}/QueryUniqueDtlList`]: () => ({ items: codes, totalCount: codes.length }),
      [`${service}/DeleteUniqueDtl`]: () => ({ isSuccess: !!codes.pop() }),
      [`${service}/Send`]: [{ isSuccess: true }],
    },
  })
  await page.tap('纯棉上衣 T1 的唯一码', '删除 U8')
  document.querySelector<HTMLElement>('.dialog button:last-of-type')!.click()
  await vi.waitFor(() => expect(page.text()).not.toContain('U8'))
  expect(page.sent(`${service}/DeleteUniqueDtl`)).toEqual([{ [billKey]: '57', Ids: '8' }])
  await page.tap('关闭', '送审')
  expect(page.sent(`${service}/Send`)).toHaveLength(1)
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
  ['purchaseStockOut', 'InvPurchaseReturnOutManagement'],
  ['purchaseStockIn', 'InvPurchaseInManagement'],
])('pieces scanned for a %s get the discount of their line, even if that isn’t loaded yet', async (kind, service) => {
  const below = { ...sku(2, 4), discount: '0.8' }
  await open(kind, {
    replies: {
      ...replies(service),
      [`${service}/GetListByApp`]: ({ fields }: { fields: { skipCount: number } }) => ({
        ...lines(
          ...(fields.skipCount
            ? [below]
            : [
                { ...sku(1, 5), discount: 0.9 },
                { ...sku(4, 1), discount: '***' },
              ]),
        ),
        totalCount: 3,
      }),
      [`${service}/CreateOrUpdateByApp`]: { isSuccess: true },
    },
  })
  const rows = [101, 102, 103, 104].map((skuId) => ({ skuId, qty: 1, productCode: 'T1' }) as ScanRow)
  events.emit('fastSave', rows, '')
  await vi.waitFor(() => expect(page.sent(`${service}/CreateOrUpdateByApp`)).toHaveLength(1))
  expect(page.sent(`${service}/CreateOrUpdateByApp`)).toMatchObject([
    { isScanCode: true, detail: [0.9, 0.8, 1, 1].map((discount) => ({ discount })) },
  ])
})

test('pieces scanned for an arrival are added to its lines, and goods that it lacks are refused', async () => {
  const service = 'ScmArrivalOrderManager'
  await open('purchaseDelivery', {
    replies: { ...replies(service, { arrivalDate: '2026-01-01' }), [`${service}/UpdateByApp`]: {} },
  })
  const saved = () => page.requests.filter(({ name }) => name === `${service}/UpdateByApp`).map(({ body }) => body)
  events.emit('fastSave', [{ skuId: 101, barcode: '6900001', qty: 3 } as ScanRow], '')
  await vi.waitFor(() => expect(saved()).toEqual([[{ id: 1, qty: 8 }]]))
  events.emit('fastSave', [{ skuId: 999, barcode: '6999999', productName: '围巾', qty: 3 } as ScanRow], '')
  await vi.waitFor(() => expect(page.text()).toMatch(/围巾\s*单据中没有条码 6999999/))
  expect(saved()).toHaveLength(1)
})

test('a user who scans goods of two orders is told that the first line has all pieces', async () => {
  const service = 'ScmArrivalOrderManager'
  await open('purchaseDelivery', {
    replies: {
      ...replies(service, { arrivalDate: '2026-01-01' }),
      [`${service}/GetListByApp`]: lines(sku(1, 10), { ...sku(1, 0), id: 2 }, sku(3, 0)),
      [`${service}/UpdateByApp`]: {},
    },
  })
  const scan = async (skuId: number) => {
    events.emit('fastSave', [{ skuId, barcode: `6900${skuId}`, qty: 5 } as ScanRow], '')
    await vi.waitFor(() => expect(page.sent(`${service}/UpdateByApp`)).toHaveLength(skuId === 103 ? 1 : 2))
  }
  await scan(103)
  expect(page.text()).not.toContain('有多行')
  await scan(101)
  await vi.waitFor(() => page.find('有的条码在单据中有多行（如 6900101），扫描数量都加在第一行，请核对'))
})

test('scanned pieces of an arrival are counted once, whether a save without an answer arrived or not', async () => {
  const service = 'ScmArrivalOrderManager'
  let qty = 5
  const saves = vi.fn<(body: unknown) => void>()
  await open('purchaseDelivery', {
    replies: {
      ...replies(service, { arrivalDate: '2026-01-01' }),
      [`${service}/GetListByApp`]: () => lines(sku(1, qty)),
      [`${service}/UpdateByApp`]({ body }: Sent) {
        saves(body)
        // Only the second save arrives.
        if (saves.mock.calls.length > 1) qty = 8
        return noConnection()
      },
    },
  })
  const scan = () => events.emit('fastSave', [{ skuId: 101, barcode: '6900001', qty: 3 } as ScanRow], '')
  scan()
  await vi.waitFor(() => page.find('刚才的修改没有保存，请重新操作'))
  scan()
  await vi.waitFor(() => page.find('之前 5，现在 8，刚才录入 3'))
  await page.tap('已经保存')
  expect(saves.mock.calls).toEqual([[[{ id: 1, qty: 8 }]], [[{ id: 1, qty: 8 }]]])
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

test('shops and suppliers see only their orders, even after a reset; names are not sent, and joint queries ignore dates', async () => {
  const list = (query = '') => `pages/supplyChain/purchaseOrder/purchaseOrderList${query}`
  const answers = {
    ...replies('ScmPoManager'),
    'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [], totalCount: 0 } },
  }
  const last = () => page.sent('ScmpoManager/QueryDataPaging').at(-1)!
  await openAt(list(), { user: storeUser, storage: { CurrentShop }, replies: answers })
  await page.tap('筛选', '重置', '确定')
  expect(last()).toMatchObject({
    stockId: [21],
    inStockId: [21],
    inStockName: '人民路店仓',
    purchaseOuId: [3],
    skipCount: 0,
    maxResultCount: 10,
  })
  expect(Object.keys(last()).filter((name) => name.includes(':'))).toEqual([])
  page.close()
  await openAt(list('?billCodeList=CD1%2CCD2'), { user: supplierUser, replies: answers })
  expect(last()).toMatchObject({ anyBillCode: 'CD1,CD2', createdTimeStart: '', supplierId: [601] })
  page.close()
  await openAt(list('?billCodeList=CD1%2CCD2&sbillNo=QG1'), { user: supplierUser, replies: answers })
  expect(last()).toMatchObject({ anyBillCode: '', sbillNo: 'QG1' })
})

test.each([
  ['purchaseDelivery', 'ScmArrivalOrderManager', [31]],
  ['purchaseStockIn', 'InvPurchaseInManagement', [3]],
])('a shop can filter deliveries, but not stock-ins, by who bought them: %s', async (kind, manager, purchaseOuId) => {
  const query = `${manager}/QueryDataPaging`
  await openAt(`pages/supplyChain/${kind}/${kind}List`, {
    user: { ...storeUser, versionType: 1 },
    storage: { CurrentShop },
    replies: {
      ...replies(manager),
      [query]: { items: [], totalCount: 0 },
      'OuManagement/GetOusByTypePage': { items: [{ id: 31, ouName: '总部' }], totalCount: 1 },
    },
  })
  await page.tap('筛选', '采购组织')
  if (purchaseOuId[0] === 31) await page.tap('重置', '总部', '确定（1）')
  await page.tap('确定')
  expect(page.sent(query).at(-1)).toMatchObject({ purchaseOuId, stockId: [21] })
})

test('a user whose shop has no warehouse is told so, and sees no stock-ins', async () => {
  await openAt('pages/supplyChain/purchaseStockIn/purchaseStockInList', {
    user: storeUser,
    storage: { CurrentShop: { ...CurrentShop, stockId: 0 } },
    replies: replies('InvPurchaseInManagement'),
  })
  expect(page.text()).toContain('当前用户没有仓库')
  expect(page.sent('InvPurchaseInManagement/QueryDataPaging')).toEqual([])
})

test('the order list shows the own organisation if none is chosen, and finds people by their user id', async () => {
  await openAt('pages/supplyChain/purchaseOrder/purchaseOrderList', {
    replies: {
      ...replies('ScmPoManager'),
      'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [], totalCount: 0 } },
      'OuManagement/GetOusByTypePage': {
        items: [3, 31].map((id) => ({ id, ouName: `组织${id}` })),
        totalCount: 2,
      },
      'User/GetAll': { items: [{ id: 101, displayName: '陈静', userCode: 'cj' }], totalCount: 1 },
    },
  })
  const last = () => page.sent('ScmpoManager/QueryDataPaging').at(-1)!
  await page.tap('筛选', '采购组织', '组织31', '确定（2）', '修改人', '陈静', '确定（1）', '确定')
  expect(last()).toMatchObject({ purchaseOuId: [3, 31], modifiedBy: [101] })
  await page.tap('筛选', '采购组织', '重置', '确定', '修改人', '陈静', '确定', '确定')
  expect(last()).toMatchObject({ purchaseOuId: [3], modifiedBy: [] })
  // No dictionary has the two types of bills.
  await page.tap('筛选', '单据类型', '受托代销', '确定（1）', '确定')
  expect(last()).toMatchObject({ billTypeList: [2] })
  await page.tap('筛选', '单据类型', '重置', '确定', '确定')
  // The list only has the filters that it began with.
  expect([...document.querySelectorAll('.list-narrowings button')].map((chip) => chip.textContent?.trim())).toEqual([
    '近7天',
  ])
})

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

test('goods with unique codes are scanned on a stock-in, but typed on an order or in a chain without codes', async () => {
  const coded = (kind: string, service: string, Sys0025 = '1') => {
    const {
      items: [found],
    } = lines(sku(1, 2))
    const answer = {
      totalCount: 1,
      items: [{ ...found, productDtl: found.productDtl.map((product) => ({ ...product, isUnique: true })) }],
    }
    return open(kind, {
      replies: {
        ...replies(service, { sourceBillNo: 'DH1' }),
        'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: Sys0025 }],
        [`${service}/GetListByApp`]: answer,
        [`${service}/QueryArrivalSKUQtyById`]: [],
      },
    })
  }
  await coded('purchaseStockIn', 'InvPurchaseInManagement')
  expect(document.querySelector('input[aria-label="6900001"]')).toBeNull()
  await openMore('更多 纯棉上衣')
  expect(page.text()).toContain('请扫描唯一码录入')
  expect(page.text()).not.toContain('统一数量')
  page.close()
  for (const [kind, service, hasCodes] of [
    ['purchaseOrder', 'ScmPoManager', '1'],
    ['purchaseStockIn', 'InvPurchaseInManagement', '0'],
  ]) {
    await coded(kind, service, hasCodes)
    expect(document.querySelector('input[aria-label="6900001"]'), kind).not.toBeNull()
    page.close()
  }
})

test('lines fix the supplier of an order but not of a stock-in, which keeps its currency and department', async () => {
  const foreign = {
    settlementCurrencyId: 2,
    amountComputationMode: 1,
    amountComputationModeTValue: '按结算价',
    isDefault: 1,
  }
  const answers = (service: string): Replies => ({
    ...replies(service, { sourceBillNo: 'DH1', deptId: 5, deptName: '女装部', currencyName: '人民币' }),
    'ContactSupplierManagement/GetContactDetail': { ...contact(), contactBanks_ChildTable: [foreign] },
    'ContactSupplierManagement/GetSupplierPage': { items: [{ id: 603, contactName: '欧风' }], totalCount: 1 },
    [`${service}/QueryArrivalSKUQtyById`]: [],
  })
  const openHeader = async (kind: string, service: string) => {
    await open(kind, { replies: answers(service) })
    await openMore('更多')
    await page.tap('更多信息')
  }
  await openHeader('purchaseOrder', 'ScmPoManager')
  expect(page.find('供应商').closest('.cell')!.className).toContain('disabled')
  page.close()
  await openHeader('purchaseStockIn', 'InvPurchaseInManagement')
  expect(page.find('部门').closest('.cell')!.className).toContain('disabled')
  await page.tap('供应商')
  await page.tap('欧风')
  await vi.waitFor(() => page.find('欧风'))
  expect(page.text()).toContain('人民币')
})

test.each([
  ['purchaseStockIn', 'InvPurchaseInManagement', 0],
  ['purchaseDelivery', 'ScmArrivalOrderManager', 4],
])(
  '%s: a changed bill type can be changed back, and only an arrival keeps its settlement mode',
  async (kind, service, settlementModeId) => {
    const day = '2027-01-05T00:00:00Z'
    const header = { billType: 2, billTypeName: '受托代销', settlementModeId: 4, arrivalDate: day, billDate: day }
    const billTypes = [
      { itemValue: 1, itemName: '正常采购' },
      { itemValue: 2, itemName: '受托代销' },
    ]
    const answers = {
      ...replies(service, { ...header, priceModeId: 21, amountComputationModeId: 1 }),
      'ContactSupplierManagement/GetContactDetail': contact({ contactWorkPropertyId: [1, 2] }),
      'DataDictionary/GetDictItem': billTypes,
      [`${service}/Update`]: { id: 57 },
      [`${service}/UpdateNew`]: { isSuccess: true, purInBas: { id: 57 } },
    }
    await open(kind, { replies: answers })
    const openHeader = async () => {
      await openMore('更多')
      await page.tap('更多信息')
    }
    await openHeader()
    await page.tap('单据类型', '正常采购', '确定', '保存')
    const [saved] = [`${service}/Update`, `${service}/UpdateNew`].flatMap((method) => page.sent(method))
    expect(saved).toMatchObject({ billType: 1, settlementModeId })
    page.replies[`${service}/Get`] = { ...(page.replies[`${service}/Get`] as object), ...(saved as object) }
    await openHeader()
    await page.tap('单据类型', '受托代销')
    page.find('受托代销')
  },
)

test("an order's payment term has the same names and choices as on its supplier's record", async () => {
  const terms = [
    { id: 1031, termName: '月结30天' },
    { id: 1032, termName: '货到付款' },
  ]
  const chosen = { purchaseTypeId: 7, priceModeId: 21, amountComputationModeId: 1, paymentTermId: 1031 }
  const answers = {
    ...replies('ScmPoManager', { ...chosen, deliveryDate: '2027-01-05T00:00:00Z' }),
    'PaymentTermManagement/GetAll': { items: terms, totalCount: 2 },
    'ScmPoManager/Update': { id: 57 },
  }
  await open('purchaseOrder', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息')
  await vi.waitFor(() => page.find('月结30天'))
  // Else the service answers with a part of a long list.
  expect(page.sent('PaymentTermManagement/GetAll')).toMatchObject([{ MaxResultCount: '9999' }])
  await page.tap('付款条件', '货到付款')
  page.find('货到付款')
  await page.tap('确定', '保存')
  expect(page.sent('ScmPoManager/Update')).toMatchObject([{ paymentTermId: 1032 }])
})

test('the day on which goods will arrive is sent as that day, whatever the time zone', async () => {
  const answers = { ...replies('ScmArrivalOrderManager', { arrivalDate: null }), 'ScmArrivalOrderManager/Update': {} }
  await open('purchaseDelivery', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息', '今天', '确定', '保存')
  expect(page.sent('ScmArrivalOrderManager/Update')).toMatchObject([{ arrivalDate: plainDay(new Date()) }])
})

test('an arrival takes the retail price mode of its supplier, even if the chain no longer uses it', async () => {
  const answers = {
    ...replies('ScmArrivalOrderManager', { arrivalDate: '2027-01-05T00:00:00Z' }),
    'ScmArrivalOrderManager/GetListByApp': lines(),
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'CG0015', paraValue: '1' }],
    'ContactSupplierManagement/GetSupplierPage': { items: [{ id: 603, contactName: '欧风' }], totalCount: 1 },
    'ContactSupplierManagement/GetContactDetail': contact({ priceMode: 12, priceModeTValue: '按零售价' }),
  }
  await open('purchaseDelivery', { replies: answers })
  await openMore('更多')
  await page.tap('更多信息', '供应商', '欧风')
  await vi.waitFor(() => page.find('按零售价'))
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

test('an arrival needs a warehouse before goods can be added from its orders', async () => {
  const service = 'ScmArrivalOrderManager'
  await open('purchaseDelivery', { replies: replies(service, { stockId: 0, stockName: '' }) })
  await openMore('更多')
  await page.tap('从来源单添加')
  expect(shownToast.now?.text).toBe('请选择仓库名称！')
  // The page with the missing field.
  await vi.waitFor(() => page.find('仓库名称*'))
})

test.each([
  ['purchaseOrder', 'ScmPoManager', true],
  ['purchaseDelivery', 'ScmArrivalOrderManager', false],
  ['purchaseStockIn', 'InvPurchaseInManagement', false],
  ['purchaseReturn', 'ScmReturnOrderManager', false],
  ['purchaseStockOut', 'InvPurchaseReturnOutManagement', false],
])("%s: a bill that moves goods can't be sent without a warehouse, but an order can", async (kind, service, isFree) => {
  await open(kind, {
    replies: { ...replies(service, { stockId: 0, stockName: '' }), [`${service}/Send`]: [{ isSuccess: true }] },
  })
  await page.tap('送审')
  if (isFree) await page.tap('确定')
  await vi.waitFor(() => expect(page.sent(`${service}/Send`)).toHaveLength(isFree ? 1 : 0))
  expect(shownToast.now?.text === '请选择仓库名称！').toBe(!isFree)
  if (!isFree) await vi.waitFor(() => page.find('仓库名称*'))
})

test('saving an arrival without a warehouse opens that field, which a new bill has on its own page', async () => {
  const header = {
    ...{ stockId: 0, stockName: '', arrivalDate: '2027-01-05T00:00:00Z' },
    scmPoAttachments: [{ fileName: 'a.jpg', fileUrl: '/a.jpg' }],
  }
  await open('purchaseDelivery', { replies: replies('ScmArrivalOrderManager', header) })
  await openMore('更多')
  await page.tap('图片', '删除')
  document.querySelector<HTMLElement>('.dialog-mask button:last-child')!.click()
  await page.settle()
  await page.tap('保存')
  expect(shownToast.now?.text).toBe('请选择仓库名称！')
  await vi.waitFor(() => page.find('仓库名称*'))
  page.close()
  await open('purchaseStockIn', { id: 0, user: supplierUser, replies: replies('InvPurchaseInManagement') })
  await vi.waitFor(() => page.find('华美制衣'))
  await page.tap('保存')
  expect([shownToast.now?.text, page.stack.pages.length]).toEqual(['请选择仓库名称！', 1])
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

test.each([
  ['purchaseOrder', 'ScmpoManager', true],
  ['purchaseDelivery', 'ScmArrivalOrderManager', false],
])(
  'on a tablet an empty list opens a new %s only if this kind can be written by hand',
  async (kind, manager, isNew) => {
    await openAt(`pages/supplyChain/${kind}/${kind}List`, {
      replies: { ...replies(manager), [`${manager}/QueryDataPaging`]: { items: [], totalCount: 0 } },
    })
    page.find('查看更早')
    expect(!!page.stack.top!.panes.get('right')?.top).toBe(isNew)
  },
)

test("RFID tags of goods that aren't on the source bill are skipped, and the others are saved", async () => {
  await open('purchaseStockIn', {
    replies: stockIn({
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
      'InvPurchaseInManagement/GetListByApp': {
        ...lines({ ...sku(1, 2), productUniqueCode: 'U3,U4' }),
        totalCount: 1,
      },
    }),
  })
  const tag = (skuId: number, code: string) => ({ skuId, skuCode: `6${skuId}`, qty: 1, productUniqueCode: [code] })
  events.emit('rfidSave', [tag(101, 'U1'), tag(101, 'U4'), tag(900, 'U2')] as never)
  await vi.waitFor(() => page.find('1 个标签不在来源单中，没有计入'), { interval: 1 })
  await vi.waitFor(() =>
    expect(page.sent('InvPurchaseInManagement/CreateOrUpdateByApp')).toMatchObject([
      { detail: [{ skuId: 101, qty: 1 }] },
    ]),
  )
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
