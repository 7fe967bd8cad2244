import { expect, test, vi } from 'vitest'
import { DEEP_CLONE, hasDifferentValuesInFields, safeJsonParse } from './objects'

test('DEEP_CLONE copies all but dates, and turns the named top-level fields into numbers', () => {
  const source = { a: '1' as string | number, freight: '', b: { a: '2' }, lines: [{ qty: 1 }], at: new Date() }
  const copy = DEEP_CLONE(source, ['a', 'freight'])
  expect(copy).toEqual({ ...source, a: 1, freight: 0 })
  copy.lines[0].qty = 5
  expect(source.lines[0].qty).toBe(1)
  expect(copy.at).toBe(source.at)
  expect(() => DEEP_CLONE(null as unknown as object)).toThrow('error arguments')
})

test('safeJsonParse reads JSON texts and never throws', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const texts = ['{"a":1}', ' null ', 'undefined', '', undefined, 5]
  expect(texts.map((text) => safeJsonParse(text, 'none'))).toEqual([{ a: 1 }, 'none', 'none', 'none', 'none', 5])
  expect(warn).not.toHaveBeenCalled()
  expect(safeJsonParse('{a')).toBeUndefined()
  expect(warn).toHaveBeenCalledExactlyOnceWith('safeJsonParse 解析失败, 原值=', '{a')
})

test('hasDifferentValuesInFields names the fields in which rows differ', () => {
  const fields = [
    { field: 'currencyId', label: '货币' },
    { field: 'financeClassId', label: '账户' },
  ] as const
  const rows = [1, 1, 2].map((currencyId) => ({ currencyId, financeClassId: 7 }))
  expect([hasDifferentValuesInFields(rows, fields), hasDifferentValuesInFields([], fields)]).toEqual([['货币'], []])
})
