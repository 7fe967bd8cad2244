import { expect, test } from 'vitest'
import { reactive } from 'vue'
import type { BillLine } from './line'
import { useLineRows } from './useLineRows'

test('a changed quantity rebuilds no rows, and a deleted line keeps the rows of the others', () => {
  const line = (id: number, productCode: string) => ({ id, productCode, outQty: 1 }) as BillLine
  const bill = reactive({ lines: [line(1, 'A'), line(2, 'B'), line(3, 'A')] })
  const rows = useLineRows(() => bill.lines)
  const before = rows.value
  expect(before.map(({ product, sku }) => product?.productCode ?? sku?.id)).toEqual(['A', 1, 3, 'B', 2])
  Object.assign(bill.lines[0], { outQty: 2, rowStatus: 'upd' })
  expect(rows.value).toBe(before)
  bill.lines[0].rowStatus = 'del'
  expect(rows.value.map(({ product, sku }) => product?.productCode ?? sku?.id)).toEqual(['A', 3, 'B', 2])
  expect(rows.value[1]).toBe(before[2])
})
