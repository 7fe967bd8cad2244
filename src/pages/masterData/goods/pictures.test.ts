import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import { storage } from '#test/storage'
import './BarcodeList.vue'
import './PicList.vue'
import { mainPicture, picturesOf, type ColourPictures } from './record/pictures'
import type { Spec } from './record/skus'

const folder = 'pages/BasicData/BasicMoudle/goodsData'
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const value = (specValueId: number, specValueName: string) => ({
  specId: 1,
  specValueId,
  specValueCode: '',
  specValueName,
})
const colours = (...values: [number, string][]): Spec[] => [
  { specId: 1, specName: '颜色', basSpecgroupId: 0, productSpecValue_GrandTable: values.map((one) => value(...one)) },
]
const shot = (pictureUrl: string, isMain = false) => ({ pictureUrl, isMain })
const red: ColourPictures = {
  ...value(11, '红'),
  specId_SpecName: '颜色',
  productId: 7,
  productPicture: [shot('a.jpg', true), shot('b.jpg')],
}
const blue: ColourPictures = { ...red, ...value(12, '蓝'), productPicture: [] }

test('a colour keeps its pictures while colours are chosen anew, and a new colour has none yet', () => {
  expect(picturesOf(colours([13, '绿'], [11, '红']), [red, blue], 7)).toMatchObject([
    { specValueName: '绿', productId: 7, productPicture: [] },
    red,
  ])
  expect(picturesOf(colours(), [red, blue], 7)).toEqual([red, blue])
  // Pictures stay with their colours, whichever specification comes first and whatever is chosen of another.
  const size = { ...colours()[0], specId: 2, productSpecValue_GrandTable: [{ ...value(21, 'S'), specId: 2 }] }
  const whole = { ...red, specId: 0, specValueId: 0 }
  expect(picturesOf([size, ...colours([11, '红'], [12, '蓝'])], [red, blue, whole], 7)).toEqual([red, blue, whole])
  expect(picturesOf([], [], 0)).toMatchObject([{ specValueId: 0, productPicture: [] }])
  expect(mainPicture([blue, red])).toBe('a.jpg')
})

test('a colour keeps a main picture when one is deleted, and nothing is returned unconfirmed', async () => {
  page = await openPage(`${folder}/picList`, {
    storage: { productPicture_ChildTable: { productPicture_ChildTable: [red, blue], goodsId: 7 } as never },
  })
  expect(storage.get('productPicture_ChildTable')).toBeUndefined()
  await page.tap('删除')
  expect(page.text()).toContain('主图')
  expect(storage.get('productPicture_ChildTable')).toBeUndefined()
  await page.tap('确 认')
  expect(storage.get('productPicture_ChildTable')).toMatchObject([
    { productPicture: [{ pictureUrl: 'a.jpg', isMain: true }] },
    { productPicture: [] },
  ])
})

test('a SKU is found by any part of its barcode, and shown with its prices', async () => {
  const sku = (id: number, barcode: string) => ({
    id,
    barcode,
    status: id === 1,
    retailPrice: 12000.5,
    skuSpecValue_GrandTable: [{ specId_SpecName: '颜色', specValueName: '红' }],
  })
  page = await openPage(`${folder}/barcodeList?id=7`, {
    replies: { 'SkuManagement/GetSKUList': [sku(1, 'AB17'), sku(2, 'CD28')] },
  })
  expect(page.sent('SkuManagement/GetSKUList')).toMatchObject([{ productID: '7' }])
  expect(page.text()).toContain('12,000.50')
  await page.type('条码', 'b1')
  await page.tap('搜索')
  expect(page.text()).toContain('AB17')
  expect(page.text()).not.toContain('CD28')
})
