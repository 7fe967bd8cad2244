import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { changeCart, collectionData } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { clearSale } from '../members/nextCustomer'
import { keepSale } from '../sale/keepSale'
import { restoreSale } from './restoreSale'

const [anna, berta] = [7, 8].map((id) => ({ id, employeeCode: `E${id}`, employeeName: `${id}` }))
const counter = { organizationID: 3, shopID: 11, counterId: 5 }
beforeEach(() => {
  state.posLogin = { ...counter, employeeTypeID: anna.id }
  clearSale()
})

test.each([
  ['the same cashier goes on: the chosen salesperson stays', {}, clearSale, anna],
  ['another cashier has signed in', { employeeTypeID: berta.id }, clearSale, berta],
  ['another cashier deletes its goods', { employeeTypeID: berta.id }, () => changeCart(() => []), berta],
  ['another user, who is no salesperson: somebody is chosen', { employeeTypeID: berta.id }, clearSale, null],
])('a sale that was left open keeps its salesperson, and the next one has its own: %s', (_case, now, end, next) => {
  state.salesman = anna
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  keepSale()
  Object.assign(state, { salesman: null, posLogin: { ...state.posLogin, ...now } })
  restoreSale(next ?? undefined)
  expect(state.salesman).toEqual(anna)
  end()
  expect(state.salesman).toEqual(next)
})
