import { expect, test, vi } from 'vitest'
import { playBackEnd, refused, type Sent } from '#test/backEnd'
import { kept, state } from '@/store'
import { shop } from '#test/till'
import { basicData, loadRights } from './start'

const no = refused('没有权限')
const broken = refused('服务器内部错误', 500)

test.each([
  ['its service keeps no rights', null, null, {}],
  ['a register may do less', { NormalSales: 1 }, { NormalSales: 0 }, { NormalSales: false }],
  ['a register’s rights are empty', { NormalSales: '0' }, { NormalSales: null }, { NormalSales: false }],
  ['its service refuses to speak of registers', { NormalSales: 1 }, no, { NormalSales: true }],
  ['its service breaks on registers', { NormalSales: 1 }, broken, null],
  ['its service breaks on the till', broken, { NormalSales: 1 }, null],
  ['its service refuses to speak of the till', no, {}, null],
])('the rights that a till gets when %s', async (_where, app, register, known) => {
  vi.spyOn(console, 'error').mockReturnValue()
  state.POSButtonPermission = null
  // A user who has signed in before has the last answers.
  kept.userId.set(Math.random())
  playBackEnd({
    'ModuleManagement/GetButtonPermission': ({ fields }: Sent) => (fields.url === 'MPOS' ? app : register),
  })
  await loadRights().catch(() => {})
  expect(state.POSButtonPermission).toEqual(known)
})

test('late answers for one shop change nothing at the till of the next', async () => {
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  /** The first shop's answers come when the second one's till is open. */
  const answer = async (shopId: unknown) => {
    if (Number(shopId) === 11) await late
    return Number(shopId)
  }
  playBackEnd({
    ...shop,
    'BasParaConfig/GetParaByOuIdAndShopId': async ({ fields }: Sent) => ({ SD0028: await answer(fields.ShopId) }),
    'ShopManagement/Get': async ({ fields }: Sent) => ({ id: await answer(fields.Id) }),
  })
  const open = (shopID: number) => {
    state.posLogin = { organizationID: 3, shopID } as never
    return basicData()
  }
  const firstShop = open(11)
  await open(12)
  answerLate()
  await firstShop
  expect([state.parameterPreservation, state.otherStoreInformation]).toMatchObject([{ SD0028: 12 }, { id: 12 }])
})
