import { expect, test } from 'vitest'
import { createServer } from '../app'
import { varyEmptyFields } from './emptyValues'
import { signIn } from './testing'

test('an empty field is in turn left out, null, empty and, if it is a date, the year 1', () => {
  const answer = {
    result: {
      rows: [{ id: 1, note: '', end: null, codes: [], checkTime: '', endDate: null }, { id: 2 }],
      returnType: null,
    },
    error: null,
  }
  const ways = [0, 1, 2, 3].map((turn) => varyEmptyFields(answer, turn) as typeof answer)
  const rows = ways.map(({ result }) => result.rows[0])
  const said = (name: keyof (typeof rows)[0]) => [...new Set(rows.map((row) => JSON.stringify(row[name]) ?? ''))].sort()
  expect(said('note')).toEqual(['', '""', 'null'])
  expect(said('end')).toEqual(['', 'null'])
  expect(said('codes')).toEqual(['', '[]', 'null'])
  expect(said('checkTime')).toEqual(['', '""', '"0001-01-01T00:00:00"', 'null'])
  expect(said('endDate')).toEqual(['', '"0001-01-01T00:00:00"', 'null'])
  expect(ways.some(({ result }) => result.rows[1].note === null)).toBe(true)
  for (const { result, error } of ways) expect([result.returnType, error]).toEqual([null, null])
})

test("the sandbox's `nothing` option changes how a service sends its empty fields", async () => {
  const answers = [0, 1, 2].map(async (nothing) => {
    const office = await signIn(createServer({ sandbox: { nothing } }), 'office')
    const { items } = await office('basicdata:ShopManagement/GetAllShops', { routeName: 'shop', maxResultCount: 9 })
    return JSON.stringify(items)
  })
  expect(new Set(await Promise.all(answers)).size).toBe(3)
})
