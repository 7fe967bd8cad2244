import { expect, test } from 'vitest'
import { rightsOf, toldRights } from '../../server/sandbox/engine/rights'
import { accounts } from '../../server/sandbox/world/people'
import { guessedRights } from './assumed'
import { grants, guessRights } from './permissions'

guessRights(guessedRights)

test.each<[page: string, known: object | undefined, right: string, may: boolean]>([
  ['MPOS', { NormalSales: 1 }, 'hangingOrder', true],
  ['MPOS', { NormalSales: 1, hangingOrder: 0 }, 'hangingOrder', false],
  ['MPOS', { NormalSales: 1 }, 'PosVipRechargeRefund', false],
  ['MPOS', { PosVipRechargeRefund: 0 }, 'abnormalRefund', false],
  ['MPOS', {}, 'NormalSales', true],
  ['MPOS', undefined, 'NormalSales', false],
  ['materialReq', { Update: true }, 'Create', true],
  ['materialReq', { Update: false }, 'Create', false],
  ['materialReq', { Update: true, Create: false }, 'Create', false],
  ['materialReq', { Create: true }, 'Audit', false],
  ['transferOutOfStock', { Update: true }, 'Create', false],
])('on %s, where the chain says %o, %s is allowed: %s', (page, known, right, may) => {
  expect(grants(page, known as Record<string, boolean>, right)).toBe(may)
})

test('whatever names a chain keeps, its people may do what it lets them', () => {
  const guesses = Object.entries(guessedRights).flatMap(([page, rights]) =>
    Object.keys(rights).map((right) => [page, right === '*' ? 'Create' : right] as const),
  )
  for (const user of accounts())
    for (const [page, right] of guesses.filter(([of]) => of !== 'MPOS'))
      expect([user.userCode, page, right, grants(page, toldRights(user, page), right)]).toEqual([
        user.userCode,
        page,
        right,
        rightsOf(user, page)[right],
      ])
})
