import { expect, test } from 'vitest'
import { emptied, type RecordRow } from './rows'

test.each([
  ['a number', 7, {}, 0],
  ['a number that may also be 0', 7, { takesZero: true }, 0],
  ['a code', 'A7', {}, ''],
])('a cleared choice leaves an empty value of its own type: %s', (_case, gradeId, rules, left) => {
  const row = { kind: 'pick', label: ['grade', '等级'], field: 'gradeId', name: 'grade', ...rules }
  const record = { gradeId, grade: '一级' }
  expect(emptied(row as RecordRow<object> & { kind: 'pick' }, record)).toEqual({ gradeId: left, grade: '' })
})
