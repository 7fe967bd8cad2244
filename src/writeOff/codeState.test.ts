import { expect, test } from 'vitest'
import { stateOfCode } from './codeState'

test.each([
  ['the till', undefined, 'open'],
  ['a guide', [0], 'refused'],
])('a coupon that was passed on to somebody else is, for %s, %s', async (_who, takes, state) => {
  const service = {
    isCoupon: true,
    takes,
    refusedCode: 1 as const,
    details: (code: string) => code,
    lookUp: () => Promise.resolve({ code: 0, resultInfo: { couponCode: 'Y1', status: 4 } }),
  }
  expect((await stateOfCode(service, 'Y1', (_key, text) => text ?? '')).state).toBe(state)
})

test.each([
  ['0001-01-01T00:00:00', 'open'],
  ['3000-01-01T00:00:00Z', 'open'],
  ['2026-05-01T08:00:00Z', 'refused'],
])("an activity's code that was used at %s is %s", async (luckTime, state) => {
  const service = {
    refusedCode: 1 as const,
    details: (code: string) => code,
    lookUp: () => Promise.resolve({ code: 0, resultInfo: { luckCode: 'Q1', luckTime, status: 1 } }),
  }
  expect((await stateOfCode(service, 'Q1', (_key, text) => text ?? '')).state).toBe(state)
})

test.each([
  [0, true],
  [-1, false],
])('details of a used coupon are shown when its service answers %d: %s', async (code, hasDetails) => {
  const service = {
    isCoupon: true,
    refusedCode: -1 as const,
    details: (coupon: string) => coupon,
    lookUp: () => Promise.resolve({ code, msg: '已核销', resultInfo: { couponCode: 'Y1', status: 1 } }),
  }
  expect(await stateOfCode(service, 'Y1', (_key, text) => text ?? '')).toMatchObject({ state: 'refused', hasDetails })
})
