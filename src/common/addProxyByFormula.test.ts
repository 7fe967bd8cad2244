import { expect, test } from 'vitest'
import { addProxyByFormula, formulaMethod, type ProxyConfig } from './addProxyByFormula'

const config: ProxyConfig = {
  method: 3,
  exrateMode: 1,
  sys: { Sys0002: '4', Sys0003: '2', Sys0009: '6' },
  qtyKey: 'deliveryQty',
  dataModel: { exrateValue: 7.1, setPriceDecimalPlaces: 2, setAmountDecimalPlaces: 2 },
}
const coat = {
  id: 1,
  factor: 12,
  taxRate: 13,
  orgTaxPrice: 113,
  orgTaxSettlementPrice: 101.7,
  orgSettlementPrice: 90,
  discount: 0.9,
  deliveryQty: 0,
}
type Line = typeof coat & Record<string, unknown>

test('a change to a line updates its other fields at once, by the rules that apply then', () => {
  const page = { proxyConfig: config }
  const record: Line = { ...coat }
  const line = addProxyByFormula(record, page)
  line.deliveryQty = 10
  expect(record).toMatchObject({ baseUnitQty: 120, orgTaxSettlementAmount: 1017, taxSettlementAmount: 7220.7 })
  line.orgTaxSettlementPrice = 100
  expect(line).toMatchObject({ discount: 0.885, orgTaxSettlementAmount: 1000, orgTaxAmount: 115.04 })

  page.proxyConfig = { ...config, exrateMode: 2, dataModel: { ...config.dataModel, exrateValue: 0.5 } }
  line.deliveryQty = 10
  expect(record.taxSettlementAmount).toBe(2000)
  record.exrateModeId = 1
  line.deliveryQty = 10
  expect(record.taxSettlementAmount).toBe(500)

  const before = { ...record }
  line.remark = '加急'
  line.factor = 1
  expect(record).toEqual({ ...before, remark: '加急', factor: 1 })
})

test('each pair of amount mode and tax mode has a formula method of its own', () => {
  expect([0, 1, 2].flatMap((amount) => [0, '1'].map((tax) => formulaMethod(amount, tax)))).toEqual([1, 2, 3, 4, 5, 6])
})
