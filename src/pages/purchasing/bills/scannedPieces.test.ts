import { expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { events } from '@/platform'
import { noConnection, refused, type Sent } from '#test/openPage'
import { lines, open, openMore, page, replies, sku, stockIn } from '#test/purchaseBill'
import './PurchaseBill.vue'

test('a remark of the service on saved goods is shown', async () => {
  const answer = { isSuccess: true, result: '6900001 超过订单数量，已按到货单入库' }
  await open('purchaseStockIn', { replies: stockIn({ 'InvPurchaseInManagement/CreateOrUpdateByApp': answer }) })
  events.emit('fastSave', [{ skuId: 101, barcode: '6900001', qty: 1 } as ScanRow], '')
  await vi.waitFor(() => page.find(answer.result))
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
