import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { signIn, type Ask } from '../testing'

let server: ReturnType<typeof createServer>
let office: Ask
beforeAll(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
})

const [black, medium, large] = [
  { specId: 1, specValueId: 2, specValueCode: 'C02', specValueName: '黑' },
  { specId: 2, specValueId: 501, specValueCode: 'M', specValueName: 'M' },
  { specId: 2, specValueId: 502, specValueCode: 'L', specValueName: 'L' },
]
const sku = (barcode: string, retailPrice: number, ...skuSpecValue_GrandTable: object[]) => ({
  id: 0,
  barcode,
  retailPrice,
  skuSpecValue_GrandTable,
})
const jacket = {
  ouId: 3,
  categoryId: 3,
  brandId: 1,
  productName: '工装夹克',
  productCode: 'JK1',
  unitId: 1,
  status: 1,
  sku_ChildTable: [sku('7001', 399, black, medium), sku('7002', 429, black, large)],
}
const save = (record: object, method = 'Create') => office(`basicdata:ProductManagement/${method}`, record)
const scan = (skuCode: string) => office('basicdata:SkuManagement/ScanCode', { skuCode, qty: 1 })
const skus = (productID: number) => office('basicdata:SkuManagement/GetSKUList', { productID })

test('saved goods are found by a scan at once, and changed goods only by their new barcode', async () => {
  const { id } = await save(jacket)
  expect(await scan('7002')).toMatchObject({
    productId: id,
    skuCode: 'JK1C02L',
    specName: '黑 / L',
    retailPrice: 429,
    brandName: '青禾',
  })
  expect(await office('market:Price/GetProductInfoByBarcodeSinge', { barCode: '7001' })).toMatchObject({
    skuName: '工装夹克 黑 / M',
    retailPrice: 399,
  })
  expect(
    await office('invreport:InvAppManagement/QueryProduct', { searchKey: '工装', maxResultCount: 9 }),
  ).toMatchObject({ totalCount: 2 })

  const [first, second] = await skus(id)
  await save({ ...jacket, id, sku_ChildTable: [{ ...first, wholePrice: 150 }, second] }, 'Update')
  expect(
    await office('market:Price/GetNewRetailAndWholePrice', {
      currencyId: 1,
      newestPriceProductDto: [{ id: first.id }],
    }),
  ).toMatchObject([{ wholePrice: 150 }])
  await save({ ...jacket, id, productCode: 'JK2', sku_ChildTable: [{ ...first, barcode: '7003' }] }, 'Update')
  expect(await scan('7003')).toMatchObject({ skuId: first.id, productCode: 'JK2' })
  for (const gone of ['7001', second.barcode]) expect((await scan(gone)).refused).toContain('不存在')

  await office('basicdata:BrandManagement/CUDAggregate', {
    updateList: [{ id: 1, brandCode: 'QH', brandName: '青禾集' }],
  })
  expect(await scan('7003')).toMatchObject({ brandName: '青禾集' })
  expect(await office('basicdata:SdShopBrand/GetAlls', {})).toMatchObject([{ brandName: '青禾集' }, {}, {}])
})

test.each([
  ['a code that is in use', { productCode: 'YM1003' }, '商品编码 YM1003 已存在'],
  [
    'a barcode of other goods',
    { sku_ChildTable: [sku('6901234500017', 1, black)] },
    '条码 6901234500017 已被商品 QH1001 使用',
  ],
  [
    'one barcode for two',
    { sku_ChildTable: [sku('7009', 1, black, medium), sku('7009', 1, black, large)] },
    '条码 7009 用在两个 SKU 上',
  ],
  ['no unit', { unitId: 0 }, '单位必填！'],
])("goods can't be saved with %s", async (_what, fields, refused) => {
  expect(await save({ ...jacket, productCode: 'JK9', ...fields })).toEqual({ refused })
})

test("a SKU that is in stock can't be removed from its product", async () => {
  const record = await office('basicdata:ProductManagement/Get', { id: 1003 })
  const [first] = await skus(1003)
  expect((await save({ ...record, sku_ChildTable: [first] }, 'Update')).refused).toContain('还有库存，不能去掉')
  expect(await skus(1003)).toHaveLength(6)
})

test("a user without master data in the menu sees no costs of goods, and can't change master data", async () => {
  const manager = await signIn(server, 'manager')
  expect(await manager('basicdata:SkuManagement/GetSKUList', { productID: 1003 })).toEqual({
    refused: '您没有该功能的权限',
  })
  expect(await manager('basicdata:ProductManagement/Get', { id: 1003 })).not.toHaveProperty('costPrice')
  const changes = {
    'ProductManagement/UnAuditCheck': [{ id: 1003 }],
    'BrandManagement/CUDAggregate': { updateList: [{ id: 1, brandCode: 'QH', brandName: 'x' }] },
    'SpecValueManagement/BatchDelete': { ids: [1] },
  }
  for (const [call, body] of Object.entries(changes))
    expect(await manager(`basicdata:${call}`, body)).toEqual({ refused: '您没有该功能的权限' })
})
