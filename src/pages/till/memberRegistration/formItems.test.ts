import { expect, test } from 'vitest'
import { asItems, checkboxChange, faultOf, type FormItem } from './formItems'

const field = (more: Partial<FormItem>) =>
  ({ keyName: 'member_BASIC_DTOSX', name: 'X', tag: 'input', placeholder: '请输入', ...more }) as FormItem
const span = { regListDate: [{ minDate: '1920-01-01', maxDate: '2015-12-31', message: '生日不对' }] }

test.each<[string, Partial<FormItem>, unknown, string | undefined]>([
  ['a required field is filled, and not with blanks', { required: true }, ' ', '请输入'],
  ['a switch always says something', { required: true, tag: 'switch' }, '', undefined],
  ['a pattern holds', { regList: [{ pattern: '^1\\d{10}$', message: '手机号不对' }] }, '137', '手机号不对'],
  ["one that can't be read bars nobody", { regList: [{ pattern: '(', message: '?' }] }, '137', undefined],
  ['what may be left out has no form', { regList: [{ pattern: '^1', message: '?' }], ...span }, '', undefined],
  ['both days belong to the span', span, '2015-12-31', undefined],
  ['a field without rules', { regList: null, regListDate: null }, '137', undefined],
  ['a day outside', span, '2016-01-01', '生日不对'],
  ['no day at all', span, 'abc', '生日不对'],
])('checking a field of the member registration form: %s', (_case, more, value, fault) =>
  expect(faultOf(field(more), value)).toBe(fault),
)

test("the chain's own fields are sent apart from basic ones, and ticks in the order of the options", () => {
  expect(asItems({ member_BASIC_DTOSMobile: '137', member_DEF_DTOSMobile: 'x' })).toEqual({
    items: [{ name: 'Mobile', value: '137' }],
    defItems: [{ name: 'Mobile', value: 'x' }],
  })
  const item = field({ options: [{ name: 'A' }, { name: 'B' }, { name: 'C' }] })
  expect(['C', 'A', 'B', 'B'].reduce((value, name) => checkboxChange(item, value, name), '')).toBe('A,C')
})
