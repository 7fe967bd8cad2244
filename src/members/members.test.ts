import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '@/store'
import { noConnection, plain, playBackEnd, type Replies } from '../../tests/support/backEnd'
import { officeUser } from '../../tests/support/openPage'
import {
  certificationCoupon,
  IntegralOccupyChange,
  OccupyDeposit,
  releaseIntegralOccupyChange,
  SMSVerificationCode,
  VerifyMemberPwd,
} from './index'
import { storage } from '#test/storage'

const log = 'CrmBillSyncLog/Create'
const play = (replies: Replies) => playBackEnd({ [log]: null, ...replies })

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  storage.set('USER_INFO', officeUser)
  Object.assign(state, {
    posLogin: { organizationID: 3, organizationalCode: 'DEMO', shopID: 11, shopCode: 'S11', opAreaCode: 'HZ' },
    organizationParameter: { SD0012: '0' },
    POSforCRMParameter: { reuestUrl: 'https://members.test/pos', MembershipSystem: 1 },
  })
})

test.each([
  ['1', 0],
  [undefined, 0],
  ['', 1],
  ['0', 1],
])('with SD0012 "%s" the member system is asked %i times, and a hold succeeds', async (SD0012, times) => {
  state.organizationParameter = { SD0012 }
  const { sent } = play({
    'pos/OccupyIntegralAndCoupon': plain({ code: 0, resultInfo: { isSuccess: true, respondCode: '' } }),
  })
  expect(await IntegralOccupyChange('VIP1', 0, ['A'])).toMatchObject({ isSuccess: true, respondCode: '' })
  await vi.waitFor(() => expect([sent('pos/OccupyIntegralAndCoupon').length, sent(log).length]).toEqual([times, times]))
})

test('a hold lists a brand’s own coupons separately, and a release frees points, coupons or both', async () => {
  const { sent } = play({
    'pos/OccupyIntegralAndCoupon': plain({ code: 0, resultInfo: {} }),
    'pos/ReleaseByGuId': plain({ code: 0, resultInfo: {} }),
  })
  await IntegralOccupyChange('VIP1', 0, [], ['U1'], 'UA9')
  expect(sent('pos/OccupyIntegralAndCoupon')[0]).toEqual({
    GroupId: '1',
    groupCode: 'demo.com',
    memberCardCodeOrMobile: 'VIP1',
    channelOuCode: 'DEMO',
    channelTypeId: 1,
    channelCode: 'S11',
    channelAreaCode: 'HZ',
    isEnableOccupyCoupon: true,
    couponCodes: [],
    isEnableOccupyIntegral: false,
    occupyIntegral: 0,
    uaCouponDetail: { uaCouponCodes: ['U1'], memberCode: 'UA9', type: 0 },
  })
  for (const kind of ['two', 'integral', 'coupon'] as const) await releaseIntegralOccupyChange(kind, 'VIP1', 'H')
  expect(sent('pos/ReleaseByGuId').map(({ jRespondCode, kRespondCode }) => [jRespondCode, kRespondCode])).toEqual([
    ['H', 'H'],
    ['H', ''],
    ['', 'H'],
  ])
})

test('a refusal is shown in the member system’s words, and silence leaves the outcome unknown', async () => {
  const { sent, replies } = play({
    'pos/OccupyIntegralAndCoupon': plain({ code: 3, msg: '可用积分不足' }),
    'pos/CouponsUsedCheckBool': noConnection(),
  })
  await expect(IntegralOccupyChange('VIP1', 900, [])).rejects.toMatchObject({
    message: '可用积分不足',
    outcome: 'refused',
  })
  await vi.waitFor(() => expect(sent(log)).toHaveLength(1))
  expect(sent(log)[0]).toMatchObject({
    isSuccess: false,
    requestUrl: 'https://members.test/pos/OccupyIntegralAndCoupon',
    responseData: '{"message":"可用积分不足","details":"可用积分不足"}',
  })
  await expect(certificationCoupon('VIP1', ['A'], [])).rejects.toMatchObject({
    message: expect.stringContaining('会员系统没有应答'),
    outcome: 'unknown',
  })
  // For this operation, only calls that got an answer are logged.
  expect(sent(log)).toHaveLength(1)
  replies['pos/CouponsUsedCheckBool'] = plain({ success: true })
  await expect(certificationCoupon('VIP1', ['A'], [])).rejects.toMatchObject({ outcome: 'unknown' })
})

test('a hold on a member’s account succeeds if the reply has no code, or 200 as its code', async () => {
  const reserved = { isSuccess: true, respondCode: 'H1' }
  const { replies } = play({ 'pos/OccupyDeposit': plain({ data: reserved }) })
  expect(await OccupyDeposit('VIP1', 20)).toEqual(reserved)
  replies['pos/OccupyDeposit'] = plain({ code: 200, data: reserved })
  expect(await OccupyDeposit('VIP1', 20)).toEqual(reserved)
  replies['pos/OccupyDeposit'] = plain({})
  expect(await OccupyDeposit('VIP1', 20)).toEqual({})
  replies['pos/OccupyDeposit'] = plain({ code: 1, msg: '储值余额不足', data: null })
  await expect(OccupyDeposit('VIP1', 20)).rejects.toMatchObject({ message: '储值余额不足', outcome: 'refused' })
})

test('no password or code of a member is written to the log, though the calls carry them', async () => {
  const { sent } = play({
    'pos/VerifyMemberPwd': plain({ code: 0 }),
    'pos/SendMessageCenterSms': plain({ code: 0, data: '4711' }),
  })
  await VerifyMemberPwd('VIP1', '123456')
  expect(await SMSVerificationCode('139')).toBe('4711')
  expect(sent('pos/VerifyMemberPwd')[0].verifyCode).toBe('123456')
  await vi.waitFor(() => expect(sent(log)).toHaveLength(2))
  expect(JSON.stringify(sent(log))).not.toMatch(/123456|4711/)
})
