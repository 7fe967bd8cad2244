import { expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import type { ButtonPermission } from '@/store'
import { rightsOf, listedRights } from '../../server/sandbox/engine/rights'
import { accounts } from '../../server/sandbox/world/people'
import { guessedRights } from './assumed'
import { grants, setGuessedRights, rightsOn } from './permissions'

setGuessedRights(guessedRights)

test('a right is read from any form of yes or no, and is left out when it is empty', async () => {
  const [yes, no] = [
    [true, 1, '1', 'true'],
    [false, 0, '0', 'false'],
  ]
  playBackEnd({ 'ModuleManagement/GetButtonPermission': { ...[...yes, ...no], Print: null, Price: '' } })
  expect(Object.values(await rightsOn('anyPage'))).toEqual([...yes.map(() => true), ...no.map(() => false)])
})

test.each<[page: string, known: ButtonPermission | undefined, right: string, may: boolean]>([
  ['MPOS', { NormalSales: true }, 'hangingOrder', true],
  ['MPOS', { NormalSales: true, hangingOrder: false }, 'hangingOrder', false],
  ['MPOS', { NormalSales: true }, 'PosVipRechargeRefund', false],
  ['MPOS', { PosVipRechargeRefund: false }, 'abnormalRefund', false],
  ['MPOS', {}, 'NormalSales', true],
  ['MPOS', undefined, 'NormalSales', false],
  ['materialReq', { Update: true }, 'Create', true],
  ['materialReq', { Update: false }, 'Create', false],
  ['materialReq', { Update: true, Create: false }, 'Create', false],
  ['materialReq', { Create: true }, 'Audit', false],
  ['transferOutOfStock', { Update: true }, 'Create', false],
])('on %s, where the chain says %o, %s is allowed: %s', (page, known, right, may) => {
  expect(grants(page, known, right)).toBe(may)
})

test("rights that the sandbox doesn't name are guessed just as it would have set them", () => {
  const guesses = Object.entries(guessedRights).flatMap(([page, rights]) =>
    Object.keys(rights).map((right) => [page, right === '*' ? 'Create' : right] as const),
  )
  for (const user of accounts())
    for (const [page, right] of guesses.filter(([of]) => of !== 'MPOS'))
      expect([user.userCode, page, right, grants(page, listedRights(user, page), right)]).toEqual([
        user.userCode,
        page,
        right,
        rightsOf(user, page)[right],
      ])
})
