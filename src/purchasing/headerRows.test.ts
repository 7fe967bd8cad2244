import { afterEach, expect, test, vi } from 'vitest'
import { call } from '@/api'
import type { RecordRow } from '@/records'
import { headerRows } from './headerRows'
import type { PurchaseHeader, PurchaseKey } from './kind'
import { kindOf } from './kinds'

afterEach(() => vi.restoreAllMocks())

test.each<[PurchaseKey, number]>([
  ['purchaseOrder', 3],
  ['purchaseStockIn', 33],
])('%s for an organisation that keeps its own books stays with, or goes to, number %s', async (key, financeOuId) => {
  vi.spyOn(call, 'get').mockResolvedValue({ id: 1, baseCurrencyId: 1, basBusiness: { stmOuId: 33 } })
  const [row] = headerRows(['ou'], {
    kind: kindOf(key),
    scope: {} as never,
    parameters: () => ({}),
    nameOf: () => '',
    mayConsign: () => true,
  })
  const header = { financeOuId: 3 } as PurchaseHeader
  const taken = await (row as RecordRow<PurchaseHeader> & { kind: 'pick' }).take({ id: 33, ouName: '电商公司' }, header)
  expect({ ...header, ...taken }).toMatchObject({ purchaseOuId: 33, financeOuId, currencyId: 1 })
})
