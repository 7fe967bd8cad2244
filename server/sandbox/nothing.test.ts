import { expect, test } from 'vitest'
import { createServer } from '../app'
import { inTurn } from './nothing'
import { signIn } from './testing'

test('after three turns each field that says nothing was missing, null and "" as often as it may', () => {
  const answer = {
    result: { rows: [{ id: 1, note: '', end: null, codes: [] }, { id: 2 }], returnType: null },
    error: null,
  }
  const ways = [0, 1, 2].map((turn) => inTurn(answer, turn) as typeof answer)
  const rows = ways.map(({ result }) => result.rows[0])
  expect(new Set(rows.map((row) => JSON.stringify(row.note) ?? 'missing'))).toEqual(new Set(['""', 'null', 'missing']))
  expect(new Set(rows.map((row) => JSON.stringify(row.end) ?? 'missing'))).toEqual(new Set(['null', 'missing']))
  expect(new Set(rows.map((row) => JSON.stringify(row.codes) ?? 'missing'))).toEqual(new Set(['[]', 'null', 'missing']))
  expect(ways.some(({ result }) => result.rows[1].note === null)).toBe(true)
  for (const { result, error } of ways) expect([result.returnType, error]).toEqual([null, null])
})

test('a sandbox that is asked to answers so at all its addresses', async () => {
  const answers = [0, 1, 2].map(async (nothing) => {
    const office = await signIn(createServer({ sandbox: { nothing } }), 'office')
    const { items } = await office('basicdata:ShopManagement/GetAllShops', { routeName: 'shop', maxResultCount: 9 })
    return JSON.stringify(items)
  })
  expect(new Set(await Promise.all(answers)).size).toBe(3)
})
