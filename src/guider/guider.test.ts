import { beforeEach, expect, test, vi } from 'vitest'
import { plain, playBackEnd, refused, type Replies, type Sent } from '#test/backEnd'
import { storage } from '#test/storage'
import { session } from '@/api'
import { storage as kept } from '@/platform'
import { changedTags, daysUntil, saveTags } from './customers'
import { guide, mall } from './guide'
import { risingAxis } from './shown'
import { recordIn } from './guide/token'

const record = { employeeId: 1002, employeeOuId: 3, wxName: '李敏', shopIdList: [11], mallUrl: 'https://mall.test' }
const tokenOf = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64')
const answer = (result: unknown, headers: Record<string, string> = {}) => {
  const reply = plain({ success: true, result })
  return Object.assign(reply, {
    reply: () =>
      new Response(JSON.stringify({ success: true, result }), {
        headers: { 'content-type': 'application/json', ...headers },
      }),
  })
}
const tree = [
  { moduleCode: 'A', childNodes: [{ moduleCode: 'B', childNodes: [{ moduleCode: 'C' }] }] },
  { moduleCode: 'D', childNodes: null },
]
const play = (replies: Replies) =>
  playBackEnd({ 'GuiderV2Login/GetModulesTree': tree, 'GuiderV2Login/GetParaByCode': { paraValue: '2' }, ...replies })

beforeEach(() => {
  storage.clear()
  storage.set('apiUrl', { baseIP: 'https://erp.test', loginIP: 'https://login.test' })
  storage.set('aliToken', 'Bearer T')
  session.user.value = { groupId: 1, employeeId: 1002 } as typeof session.user.value
})

test('an employee is signed in as a guide too, and signing out ends both', async () => {
  const { requests } = play({ 'GuiderV2Login/AppEmployeeLogin': answer(record, { authorization: 'G1' }) })
  await guide.ready()
  expect(requests[0].url.search).toBe('?groupId=1&employeeId=1002')
  expect([guide.record.wxName, guide.shopId, ...['A', 'B', 'C', 'D', 'E'].map(guide.can)]).toEqual([
    '李敏',
    11,
    true,
    true,
    true,
    true,
    false,
  ])
  await vi.waitFor(() => expect(guide.orderKind).toBe('2'))
  kept.endSignIn()
  expect([guide.isReady(), guide.can('A'), guide.record.wxName, guide.orderKind]).toEqual([
    false,
    false,
    undefined,
    undefined,
  ])
})

test('a sign-in without a token is only valid when the stored token belongs to the same guide', async () => {
  play({ 'GuiderV2Login/AppEmployeeLogin': answer(record) })
  await expect(guide.signInEmployee()).rejects.toThrow('授权失败')
  storage.set('Authorization', tokenOf({ employeeId: 1003 }))
  await expect(guide.signInEmployee()).rejects.toThrow('授权失败')
  storage.set('Authorization', tokenOf(record))
  await guide.signInEmployee()
  expect(guide.record.wxName).toBe('李敏')
})

test('a guide whose mobile number belongs to several organisations chooses one to sign in', async () => {
  const accounts = [
    { groupId: 1, ouId: 3, employeeId: 1002 },
    { groupId: 1, ouId: 5, employeeId: 1002 },
  ]
  const { sent } = play({
    'GuiderV2Login/Login': ({ fields }: Sent) =>
      fields.sureWorker ? answer(accounts.slice(1), { Authorization: tokenOf(record) }) : accounts,
  })
  expect(await guide.signInPassword('139', 'P')).toEqual(accounts)
  expect(guide.record.wxName).toBeUndefined()
  expect(await guide.signInPassword('139', 'P', accounts[1])).toBeUndefined()
  expect(guide.record.wxName).toBe('李敏')
  expect(sent('GuiderV2Login/Login')).toEqual([
    { mobile: '139', pwd: 'P', groupId: '3', ouId: '9' },
    { mobile: '139', pwd: 'P', sureWorker: accounts[1] },
  ])
})

test('a guide can choose among organisations even if their list comes with an error status', async () => {
  const accounts = [3, 5].map((ouId) => ({ groupId: 1, ouId, employeeId: 1002 }))
  const { replies } = play({ 'GuiderV2Login/Login': plain({ success: false, result: accounts }, 500) })
  expect(await guide.signInPassword('139', 'P')).toEqual(accounts)
  replies['GuiderV2Login/Login'] = plain({ success: false, result: null, error: { message: '密码错误' } })
  await expect(guide.signInPassword('139', 'P')).rejects.toThrow('密码错误')
})

test('an expired token that the mall reports with status 200 is renewed, and the call repeated', async () => {
  let isRenewed = false
  storage.set('guiderMess', record)
  play({
    'GuiderV2Login/AppEmployeeLogin': () => ((isRenewed = true), answer(record, { authorization: 'G2' })),
    'mobile/index.php': ({ headers }: Sent) =>
      plain(
        headers.Authorization === 'G2'
          ? { code: 200, datas: { orders: 3 } }
          : { code: 400, login: '0', datas: { error: '请登录' } },
      ),
  })
  expect(await mall('get_order_refund_count', { store_id: '390' })).toEqual({ orders: 3 })
  expect(isRenewed).toBe(true)
})

test('tags that a colleague has just added stay, and removed ones stay removed', async () => {
  const tag = (id: number) => ({ id, tagName: `T${id}` })
  expect(changedTags([tag(1), tag(4), tag(5)], [tag(1), tag(3)], [tag(2), tag(3)])).toEqual([tag(2), tag(4), tag(5)])
  const { sent } = play({
    'GuiderV2MemberService/GetMemberInfo': { tagList: [tag(4), tag(5)] },
    'GuiderV2MemberService/AddMemberTags': true,
  })
  await saveTags(7, (current) => [tag(1), ...current])
  expect(sent('GuiderV2MemberService/AddMemberTags')).toEqual([
    { memberId: 7, tagList: [1, 4, 5].map((id) => ({ tagId: id, tagName: `T${id}` })) },
  ])
  play({ 'GuiderV2MemberService/GetMemberInfo': refused('会员不存在') })
  await expect(saveTags(7, () => [])).rejects.toThrow('会员不存在')
})

test('the next birthday is found across the turn of the year', () => {
  const now = new Date(2026, 11, 30, 15)
  expect(
    [
      { birthMonth: 12, birthDay: 30 },
      { birthMonth: 1, birthDay: 2 },
      { birthMonth: 12, birthDay: 29 },
    ].map((day) => daysUntil(day, now)),
  ).toEqual([0, 3, 364])
  expect(recordIn('no token')).toBeUndefined()
})

test('the axis of a chart ends a little above the highest value', () => {
  expect(risingAxis([0, 3, 5])).toEqual({ min: 0, max: 13, interval: 13 / 8 })
})

test('a user who looks at a member isn’t taken for the guide who signed in here by password', async () => {
  const own = { ...record, employeeId: 1002 }
  const { requests, replies } = play({
    'GuiderV2Login/Login': answer([], { Authorization: tokenOf({ ...record, employeeId: 1003 }) }),
    'GuiderV2Login/AppEmployeeLogin': answer(own, { authorization: tokenOf(own) }),
  })
  await guide.signInPassword('139', 'P')
  await guide.loadRights()
  expect([guide.isReady(), guide.isReady(true)]).toEqual([true, false])
  await guide.ready(true)
  expect(guide.record.employeeId).toBe(1002)
  replies['GuiderV2Login/AppEmployeeLogin'] = answer(own, { authorization: tokenOf(own) })
  expect(await guide.renew()).toBe(true)
  const asked = requests.filter(({ url }) => url.pathname.endsWith('AppEmployeeLogin'))
  expect(asked.map(({ url }) => url.searchParams.get('maybeNotGuider'))).toEqual(['true', 'true'])
})
