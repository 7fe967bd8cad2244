import { expect, test } from 'vitest'
import type { ScanRow } from '../questions/keys'
import { clearCurrentCachedData, joinScans, keepScans, unsavedScans } from './scanCache'
import { storage } from '#test/storage'

const line = (skuId: number, qty = 1) => ({ skuId, qty })
const keep = (lines: object[]) => keepScans('bill', lines, (kept) => ({ ...kept }) as ScanRow)

test('unsaved scans are restored as the latest list, whether it was stored whole or as changes', () => {
  const [first, second, third] = [line(1), line(2), line(3)]
  const many = Array.from({ length: 300 }, (_, index) => line(index + 10))
  for (const now of [
    [second, first],
    [third, second, first],
    [line(1, 2), third, second],
    [second],
    [...many, second],
    [line(4), ...many],
    [],
  ]) {
    keep(now)
    expect(unsavedScans('bill')).toEqual(now)
  }
  keep([first])
  joinScans('bill')
  expect(storage.get('unsavedScans:bill')?.rows).toEqual([first])
})

test('stored scan changes are ignored when their list was saved or replaced by another window', () => {
  const [first, second] = [line(1), line(2)]
  keep([first])
  keep([second, first])
  storage.set('unsavedScans:bill', { at: 5, rows: [line(7)] as unknown as ScanRow[] })
  expect(unsavedScans('bill')).toEqual([line(7)])
  clearCurrentCachedData('bill')
  joinScans('bill')
  expect(unsavedScans('bill')).toBeUndefined()
  keep([second])
  expect(unsavedScans('bill')).toEqual([second])
})

test("the open bill's scans are kept even when the clock was set back after other bills' scans", () => {
  clearCurrentCachedData('bill')
  const tomorrow = Date.now() + 86_400_000
  for (const [index, bill] of ['one', 'two', 'three'].entries())
    storage.set(`unsavedScans:${bill}`, { at: tomorrow + index, rows: [line(1)] as unknown as ScanRow[] })
  keepScans('open', [line(2)], (kept) => ({ ...kept }) as unknown as ScanRow)
  expect(['open', 'one', 'two', 'three'].map((bill) => unsavedScans(bill)?.length)).toEqual([1, undefined, 1, 1])
})
