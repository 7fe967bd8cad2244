import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { balances, cardOperations } from './cards'
import { activitiesFor, recharge, recharges, reverse } from './recharges'
import { members } from './people'

test('a top-up can be refunded only once, and the refund removes its points', () => {
  const { world } = createServer({}).sandbox!
  const [member] = members(world)
  const before = member.integral
  const [presentForActivityRecharge] = activitiesFor(1000)
  const { billCode } = recharge(world, {
    memberId: member.id,
    rechargeAmount: 1000,
    rechargeTypes: [{ payTypeId: 0, paymentId: 901, payAmount: 1000 }],
    presentForActivityRecharge,
    presentIntegralForGrade: 100,
  })
  expect(member.integral).toBe(before + 200)
  // A till is about to take the whole balance.
  const account = balances(world).find(({ code }) => code === member.cardCode)!
  const held = cardOperations.OccupyDeposit(world, { cardCode: member.cardCode, occupyDeposit: account.balance })
  expect(() => reverse(world, { billNo: billCode, counterId: 112, posShiftId: 2 }, '李敏')).toThrow('会员余额不足')
  const { respondCode: reponseCode } = held.data as { respondCode: string }
  cardOperations.ReleaseDeposit(world, { cardCode: member.cardCode, reponseCode })
  reverse(world, { billNo: billCode, counterId: 112, posShiftId: 2 }, '李敏')
  expect(member.integral).toBe(before)
  // The refund comes from the drawer of the shift that pays it.
  expect(recharges(world)[0]).toMatchObject({ billTypeId: 3, counterId: 112, posShiftId: 2 })
  expect(() => reverse(world, { billNo: billCode, counterId: 112, posShiftId: 2 }, '李敏')).toThrow('不能红冲')
})
