import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'

const shirt = { skuId: 11, barCode: '11', productCode: 'T1', productName: '上衣', retailPrice: 9 }
const bindings = 'ProductStorageLocationManagement/GetAll'
const bind = 'ProductStorageLocationManagement/Create'

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
/** The goods that have a place. */
let bound: object[]
const shop = { id: 11, name: '人民路店', code: 'S11', stockId: 21 }
async function open(replies: Replies = {}, CurrentShop: object | null = shop) {
  bound = []
  page = await openPage('pages/inv/storageLocationBinding/storageLocationBinding', {
    user: storeUser,
    storage: CurrentShop ? { CurrentShop } : {},
    replies: {
      'InvMoveRecordManagment/InitOrQueryUser': { ouId: 3, stockId: 21, stockName: '人民路店仓' },
      'StorageLocationManagement/GetAll': ({ fields }: Sent) => ({
        // The search also finds parts of codes.
        items: /^A\d$/.test(String(fields.locationCode))
          ? [`${fields.locationCode}0`, fields.locationCode].map((locationCode, at) => ({ id: 4 + at, locationCode }))
          : [],
      }),
      [bindings]: () => ({ items: bound }),
      [bind]: () => void (bound = [{ ...shirt, id: 8, locationId: 5, locationCode: 'A1' }]),
      'InventoryOccupyReportManagement/InvReoprt': { pagedResultDtoList: { items: [{ ...shirt, nowQty: 4 }] } },
      'SkuManagement/ScanCode': ({ fields }: Sent) =>
        fields.skuCode === '11' ? { skuId: 11, skuCode: 'S', barcode: '11' } : refused('条码不存在'),
      'SkuManagement/GetProductDetail': { items: [], totalCount: 0 },
      ...replies,
    },
  })
}
async function scan(code: string, answer: string) {
  now += 400
  await page.type(document.querySelector('.scan-desk input')!.getAttribute('placeholder')!, code)
  await page.tap('查询')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')?.textContent).toContain(answer))
}
beforeEach(() => void vi.spyOn(performance, 'now').mockImplementation(() => now))
afterEach(() => page?.close())

test('goods are bound to the last scanned location, and an unanswered binding is looked up', async () => {
  await open()
  await scan('11', '储位不存在')
  await scan('A1', 'A1')
  page.replies[bind] = () => {
    bound = [{ ...shirt, id: 8, locationId: 5, locationCode: 'A1' }]
    return noConnection()
  }
  await scan('11', '→ A1')
  expect(page.sent(bind)).toEqual([{ ouId: 3, stockId: 21, locationId: 5, skuId: 11 }])
  expect(page.text()).toContain('库存： 4')
  await scan('A2', 'A2')
})

test('viewing a location binds no goods, and an empty location says so', async () => {
  await open()
  await page.tap('查看储位')
  await scan('A1', '储位上没有商品')
  bound = [{ ...shirt, id: 8, locationId: 5, locationCode: 'A1' }]
  await scan('A1', '1 种商品')
  await scan('11', '上衣')
  expect(page.sent(bind)).toEqual([])
})

test('a location shows all its goods, however many hang there', async () => {
  await open({ [bindings]: ({ fields }: Sent) => ({ items: bound.slice(0, Number(fields.maxResultCount)) }) })
  await page.tap('查看储位')
  bound = Array.from({ length: 260 }, (_, id) => ({ ...shirt, id, barCode: `${id}`, locationId: 5 }))
  await scan('A1', '260 种商品')
})

test('goods scanned after a label without an answer are not bound to the previous location', async () => {
  await open()
  await scan('A1', 'A1')
  page.replies['SkuManagement/ScanCode'] = noConnection()
  await scan('A2', '没有查到，请再扫一次')
  page.replies['SkuManagement/ScanCode'] = { skuId: 11, skuCode: 'S', barcode: '11' }
  await scan('11', '储位不存在')
  expect(page.sent(bind)).toEqual([])
})

test.each([
  ['whose shop has no warehouse', { ...shop, stockId: 0 }, '当前用户没有仓库'],
  ['without a shop', null, '请先在首页选择店铺'],
])('a user %s binds nothing to the warehouse of the last shop', async (_case, CurrentShop, reason) => {
  await open({}, CurrentShop)
  expect(page.text()).toContain(reason)
  expect(document.querySelector('.scan-desk')).toBeNull()
})
