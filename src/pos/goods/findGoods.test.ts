import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { playBackEnd, type Sent } from '#test/backEnd'
import { storage } from '#test/storage'
import { login, shop } from '#test/till'
import { POSCenter } from '../counter/switches'
import { newSale, sale } from '../sale/state'
import { findGoods } from './findGoods'

const t = (_key: string, text: string) => text
const ring = {
  productId: 9,
  skuId: 9,
  productName: '耳钉',
  skuCode: 'ED-1',
  barcode: '6901',
  barcode1: 'MAKER-1',
  retailPrice: 30,
  saleDate: '',
  uniqueMgt: true,
}

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale())
  state.posLogin = login
  Object.assign(POSCenter.POSFunctionActivationDeactivationManagement, shop['SdPosConfig/GetPosSaleOpenPara'])
})

test.each([
  ['the barcode', '6901', '', undefined],
  ['the code of its SKU', 'ed-1', '', undefined],
  ['the maker’s barcode', 'maker-1', '', undefined],
  ['its own code', 'N1', '', 'N1'],
  ['its own code, which is the maker’s', 'MAKER-1', 'MAKER-1', 'MAKER-1'],
])('goods with a code for each piece can only be scanned by that code: %s', async (_case, code, named, known) => {
  playBackEnd({ ...shop, 'Price/GetProductInfoByBarcodeSinge': { ...ring, productUniqueCode: named } })
  const found = await findGoods(code, t)
  expect('refusal' in found ? undefined : found.goods.productUniqueCode).toBe(known)
  if (!known) expect(found).toMatchObject({ refusal: '当前商品已启用唯一码管理，请扫描唯一码录入' })
})

test.each([
  ['by its barcode', { skuId: 1, barcode: '6901', skuCode: 'HAT' }, 1],
  ['by its SKU’s code, where another one has its barcode', { skuId: 2, barcode: '6901', skuCode: 'BOOK' }, 2],
  ['by its SKU’s code, where it has no barcode', { skuId: 3, barcode: '', skuCode: 'HAIRCUT' }, 3],
  ['not at all, where nothing tells it from others', { skuId: 2, barcode: '6901' }, undefined],
])('an article that was tapped is found %s', async (_case, listed, skuId) => {
  const codes: Record<string, number> = { '': 9, 6901: 1, HAT: 1, BOOK: 2, HAIRCUT: 3 }
  playBackEnd({
    ...shop,
    'Price/GetProductInfoByBarcodeSinge': ({ fields }: Sent) => ({
      ...ring,
      uniqueMgt: false,
      skuId: codes[String(fields.barCode)],
    }),
  })
  const found = await findGoods(listed, t)
  expect('refusal' in found ? undefined : found.goods.skuId).toBe(skuId)
})
