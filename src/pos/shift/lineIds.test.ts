import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { addition, changeCart, collectionData } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { promotionLine } from '../promotions/request'
import { openSale } from '../sale/kept'
import { restoreSale } from './restoreSale'
import { clearSale } from '../members/clearSale'
import { keepSale } from '../sale/keepSale'
import { cart, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'
import { returnbatchChangeCheckbox } from '../cart/batches'

const shirt = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
const ids = () => cart().map(({ lineId }) => lineId)

beforeEach(() => {
  state.posLogin = { organizationID: 3, shopID: 11, counterId: 5 }
  clearSale()
})

test('a line keeps its id when it grows or is split, and no later line gets that id', () => {
  const { lineId } = collectionData(newLine(shirt))
  addition(cart()[0], 2)
  returnbatchChangeCheckbox(lineId, [{ batchNo: 'B', selectQty: 1 }])
  expect(ids()).toEqual([lineId, expect.not.stringMatching(lineId)])
  clearSale()
  expect(collectionData(newLine(shirt))).toMatchObject({ seq: 1, lineId: expect.not.stringMatching(lineId) as string })
})

test('a restored cart has line ids, even if it was stored without them, and never sends them', () => {
  const [first] = [collectionData(newLine(shirt)), collectionData(newLine({ ...shirt, skuId: 12 }))]
  expect(promotionLine(first)).not.toHaveProperty('lineId')
  keepSale()
  const before = ids()
  changeCart(() => [])
  restoreSale()
  expect(ids()).toEqual(before)

  const kept = openSale.get()!
  const lines = kept.sale.commodityCollectionData as CartLine[]
  const older = lines.map(({ lineId: _none, ...line }) => line)
  const known = { commodityCollectionData: older, commodityCollectionClick: 1 }
  openSale.set({ ...kept, sale: { ...kept.sale, ...known } })
  restoreSale()
  expect(new Set(ids()).size).toBe(2)
  expect(sale.commodityCollectionClick).toBe(ids()[1])
})
