import { expect, test } from 'vitest'
import type { Order } from './orders'
import { takings } from './takings'

const dollars = { payTypeId: 0, paymentId: 907, paymentName: '美元现金', currencyId: 2, currencyName: '美元' }
const cash = { payTypeId: 0, paymentId: 901, paymentName: '现金', currencyId: 1, currencyName: '人民币' }
const paid = (...scPayList: object[]) => ({ scPayList }) as Order

test("takings subtract change from the shop's own cash, and refunds from their payment method", () => {
  const sales = [
    paid({ ...cash, amount: 100.1, changeBaseCurrency: 50 }),
    paid({ ...dollars, amount: 129, changeBaseCurrency: 13 }),
    paid({ ...cash, amount: -20.2 }),
  ]
  expect(takings(sales)).toEqual([
    { ...cash, amount: 66.9 },
    { ...dollars, amount: 142 },
  ])
})
