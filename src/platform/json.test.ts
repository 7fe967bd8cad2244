import { expect, test, vi } from 'vitest'
import { jsonBody, jsonText } from './json'

const rows = (count: number) =>
  Array.from({ length: count }, (_, at) =>
    Object.freeze({ seq: at, name: `"毛衣" ${at}\n`, none: undefined, parts: [{ qty: 0.5 }] }),
  )

test.each([
  ['a long list', { ouId: 1, spDellist: rows(30), memberModel: null }],
  ['two of them, one deeper', { at: new Date(0), sale: { lines: rows(21), note: 'x' }, more: rows(40) }],
  ['one that a form holds', { held: { record: { id: 1, skus: rows(30) }, draft: 'x' }, at: 1 }],
  ['a short one', { spDellist: rows(2) }],
  ['records that may change', { spDellist: rows(30).map((row) => ({ ...row })) }],
  ['a text', 'text'],
  ['none', null],
])('%s is written exactly as JSON.stringify() would write it', async (_name, value) => {
  for (let time = 0; time < 2; time++) {
    expect(jsonText(value)).toBe(JSON.stringify(value))
    const body = jsonBody(value)
    expect(typeof body === 'string' ? body : await new Response(body).text()).toBe(JSON.stringify(value))
  }
})

test('a frozen record is turned into JSON only once, even if a form holds it for a reload', () => {
  const toJSON = vi.fn(() => 'row')
  const skus = Array.from({ length: 30 }, () => Object.freeze({ toJSON }))
  for (const at of [1, 2, 3]) jsonText({ held: { record: { skus }, shown: { skus: [...skus] } }, at })
  expect(toJSON).toHaveBeenCalledTimes(30)
})
