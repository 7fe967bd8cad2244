import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, type Sent } from '#test/openPage'
import './ReturnPage.vue'
import { returnBody, type Line } from './returns'

const line = (skuId: number, qty: number, storageLocationId: number, retailPrice?: number) =>
  ({ skuId, productId: 9, qty, storageLocationId, retailPrice }) as Line

test('a return adds up each SKU exactly, and lists each storage place separately', () => {
  const body = returnBody({
    ouId: 71,
    ouStockId: 7100,
    returnStockId: 20,
    lines: [line(1, 0.1, 5, 19.9), line(1, 0.2, 6, 19.9), line(2, 3, 5)],
  })
  expect(body.inoutDtlCreatList).toEqual([
    { skuId: 1, productId: 9, retailPrice: 19.9, outQty: 0.3, inQty: 0.3, outAmount: 5.97, inAmount: 5.97 },
    { skuId: 2, productId: 9, retailPrice: undefined, outQty: 3, inQty: 3, outAmount: undefined, inAmount: undefined },
  ])
  expect(body.locationDtlList).toEqual([
    { locationId: 5, skuId: 1, inQty: 0.1 },
    { locationId: 6, skuId: 1, inQty: 0.2 },
    { locationId: 5, skuId: 2, inQty: 3 },
  ])
})

const bring = 'InvMoveInoutManagement/ConfirmWithdrawalWarehouse'
const goods = [
  { skuId: 1, barCode: '6901', productName: '酸奶', nowQty: 5 },
  { skuId: 2, barCode: '6902', productName: '果汁', nowQty: 3 },
  { skuId: 3, barCode: '6903', productName: '牙刷', nowQty: 60 },
]
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (supply: unknown) =>
  (page = await openPage('/pages/smartMachine/returnStockOrder/returnStockOrderDetail', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: {
      'InvStockingListManagement/QueryKC0066Param': supply,
      'InvInventoryReportManagement/InvReoprt': ({ fields }: Sent) => {
        const found = goods.filter(({ barCode }) => !fields.barAndSkuList || String(fields.barAndSkuList) === barCode)
        // The ids are only valid for this answer.
        const items = found.map((row, index) => ({ ...row, id: 10 * found.length + index }))
        return { invReportBasicDtos: { items, totalCount: items.length } }
      },
      'StockManagement/GetAllForSelect': { items: [{ id: 20, stockName: '总仓' }], totalCount: 1 },
      'InvMoveInoutManagement/QueryMoveInoutData': { items: [], totalCount: 0 },
      'ModuleManagement/GetButtonPermission': {},
      'SysSystemManagement/GetAllList': [],
      [bring]: 9,
    },
  }))
async function search(code: string) {
  await page.type('请输入条码/SKU', code)
  await page.tap('搜索')
}

test('quantities that were set before another search are returned too', async () => {
  await open({ id: 7, stockName: '备货仓' })
  await page.tap('请选择', '总仓')
  await page.tap('减少')
  await search('6903')
  await vi.waitFor(() => expect(page.text()).toContain('确认退回（59 / 59）'))
  await search('6902')
  await page.tap('确认退回（62 / 62）')
  await vi.waitFor(() => expect(page.text()).toContain('退回 62 件到 总仓？'))
  await page.tap('确定')
  await vi.waitFor(() =>
    expect(page.sent(bring)).toMatchObject([
      {
        inoutDtlCreatList: [
          { skuId: 2, outQty: 3 },
          { skuId: 3, outQty: 59 },
        ],
      },
    ]),
  )
})

test.each(['storageLocationId', 'locationId', 'id'])(
  'two storage places of an article are returned separately when %s tells them apart',
  async (name) => {
    await open({ id: 7, stockName: '备货仓' })
    const items = [5, 6].map((place) => ({ ...goods[0], nowQty: 2 * place, storageLocationId: 0, [name]: place }))
    page.replies['InvInventoryReportManagement/InvReoprt'] = { invReportBasicDtos: { items, totalCount: 2 } }
    await search('酸奶')
    await page.tap('减少', '请选择', '总仓', '确认退回（21 / 21）', '确定')
    await vi.waitFor(() => expect(page.sent(bring)).toHaveLength(1))
    const places = name === 'id' ? [0, 0] : [5, 6]
    expect(page.sent(bring)).toMatchObject([
      {
        inoutDtlCreatList: [{ skuId: 1, outQty: 21 }],
        locationDtlList: [
          { locationId: places[0], inQty: 10 },
          { locationId: places[1], inQty: 11 },
        ],
      },
    ])
  },
)

test('nothing is returned before the supply is known, because the list may have goods in machines', async () => {
  await open(noConnection())
  await page.tap('请选择', '总仓')
  page.replies['InvStockingListManagement/QueryKC0066Param'] = { id: 7, stockName: '备货仓' }
  await page.tap('确认退回（68 / 68）')
  await vi.waitFor(() =>
    expect(page.sent('InvInventoryReportManagement/InvReoprt').at(-1)).toMatchObject({ stockId: [7] }),
  )
  expect([page.text().includes('退回 68 件'), page.sent(bring)]).toEqual([false, []])
})

test("goods that have left the supply since their quantity was set aren't returned", async () => {
  await open({ id: 7, stockName: '备货仓' })
  await page.tap('减少')
  page.replies['InvInventoryReportManagement/InvReoprt'] = {
    invReportBasicDtos: { items: goods.slice(0, 2), totalCount: 2 },
  }
  await page.tap('请选择', '总仓')
  await vi.waitFor(() => expect(page.text()).toContain('确认退回（8 / 8）'))
})
