import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { dayAt, dayOf, dayText } from '../world/clock'
import { cardHoldersOf } from '../book/memberList'
import { branches } from '../world/branches'
import { days } from '../book/spans'
import { recharge } from '../memberSystem/recharges'
import { requestFor, signIn } from '../testing'
import { createOrder } from '../till/createOrder'
import { customersOf, hasBirthday } from './customers'

const server = createServer({})
const login = (token: string, employeeId: number) =>
  server.app.request(`/ewms/api/services/app/GuiderV2Login/AppEmployeeLogin?groupId=1&employeeId=${employeeId}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
  })
/** Sends requests as the app does, with the tokens of user and guide. */
async function guide(code: string, employeeId: number) {
  const { token } = await signIn(server, code)
  const miniauthorization = (await login(token, employeeId)).headers.get('authorization') ?? ''
  return async (path: string, body: object = {}) => {
    const headers = { Authorization: `Bearer ${token}`, miniauthorization }
    const reply = await server.app.request(...requestFor(`ewms:${path}`, body, headers))
    return reply.status === 200 ? (await reply.json()).result : reply.status
  }
}

test("a user can't sign in as another guide, or use a forged guide token", async () => {
  const { token } = await signIn(server, 'manager')
  expect((await login(token, 1003)).status).toBe(400)
  const forged = Buffer.from(JSON.stringify({ employeeId: 1003 })).toString('base64')
  const reply = await server.app.request('/ewms/api/services/app/GuiderV2/HomePage', {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, miniauthorization: forged },
  })
  expect(reply.status).toBe(401)
})

test('guides write to their own customers only, and find only their own messages in the log', async () => {
  const [manager, area] = [await guide('manager', 1002), await guide('area', 1003)]
  const [own, other] = [1002, 1003].map((id) => customersOf(server.sandbox!.world, id).find((customer) => customer.id)!)
  const send = (ids: number[]) =>
    manager('GuiderV2BatchSend/BatchSendCommon', {
      isAll: false,
      users: ids.map((memberId) => ({ memberId })),
      msgInfo: { contentKeyValue: '你好', data: '' },
    })
  expect(await send([own.id, other.id])).toBe(400)
  expect(await send([])).toBe(400)
  expect(await send([own.id])).toBe(true)
  const counts = await Promise.all(
    [manager, area].map(async (ask) => (await ask('GuiderV2BatchSend/GetAllLogs')).items.length),
  )
  expect(counts).toEqual([1, 0])
})

test("a member's page shows the last purchase, its shop and the latest points at once", async () => {
  const { world } = server.sandbox!
  const billDate = new Date().toISOString()
  createOrder(world, world.accounts[1], {
    sdPosOrderInputDto: {
      billCode: 'T1',
      billDate,
      shopID: 12,
      stockID: 20,
      mbCardCode: 'VIP00001',
      payamount: 100,
      detailList: [{ skuId: 10_001, seq: 1, qty: 1, payamount: 100 }],
      scPayList: [{ payTypeId: 0, paymentId: 901, amount: 100 }],
    },
  })
  recharge(world, {
    memberId: 1,
    rechargeAmount: 100,
    rechargeTypes: [{ payAmount: 100 }],
    presentIntegralForGrade: 10,
  })
  const ask = await guide('manager', 1002)
  expect(await ask('GuiderV2MemberService/GetMemberInfo', { memberId: 1 })).toMatchObject({
    expendLastTime: billDate,
    expendLastShop: '解放路店',
  })
  expect((await ask('GuiderV2MemberService/GetMemberPoints', { memberId: 1 })).data[0]).toMatchObject({
    point: 10,
    type: 1,
  })
})

test('guides can page through their own customers, and find the birthdays of the next days', async () => {
  const ask = await guide('manager', 1002)
  const list = 'GuiderV2MemberService/GetMemberListBySerEmployee'
  const pages = await Promise.all(
    [1, 2].map((skipCount) => ask(list, { skipCount, maxResultCount: 10, quickName: '', onlyMember: true })),
  )
  expect(new Set(pages.flatMap(({ items }) => items.map(({ id }: { id: number }) => id))).size).toBe(20)
  const today = dayOf(Date.now())
  const week = days(today, today + 6)
  const birthdays = Array.from({ length: 7 }, (_, index) => dayText(today + index).slice(5))
  const { items } = await ask(list, {
    skipCount: 0,
    maxResultCount: 99,
    birthStartTime: new Date(week.from).toISOString(),
    birthEndTime: new Date(week.until).toISOString(),
  })
  const found = items.map(({ birthMonth, birthDay }: Record<string, number>) =>
    dayText(dayAt(2028, birthMonth, birthDay)).slice(5),
  )
  expect([...new Set(found)].sort()).toEqual(birthdays.sort())
  const [customer] = customersOf(server.sandbox!.world, 1002)
  const newYear = { ...customer, birth: { year: 1990, month: 1, day: 2 } }
  expect(
    ['2026-12-29T16:00:00Z', '2027-01-02T16:00:00Z'].map((from) => hasBirthday(newYear, from, '2027-01-05T15:59:59Z')),
  ).toEqual([true, false])
})

test('a guide doesn’t find another guide’s member, whatever address is typed', async () => {
  const ask = await guide('area', 1003)
  const [own, another] = [1003, 1002].map((id) =>
    customersOf(server.sandbox!.world, id).find((customer) => customer.id)!,
  )
  expect(await ask('GuiderV2MemberService/GetMemberInfo', { memberId: own.id })).toMatchObject({ moblie: own.mobile })
  expect(await ask('GuiderV2MemberService/GetMemberInfo', { memberId: another.id })).toBe(400)
  const before = [...another.tagIds]
  await ask('GuiderV2MemberService/AddMemberTags', { memberId: another.id, tagList: [] })
  expect(another.tagIds).toEqual(before)
})

test("a member without a guide can be opened only by the guides of the member's shop", async () => {
  const [manager, area] = [await guide('manager', 1002), await guide('area', 1003)]
  const { world } = server.sandbox!
  const [own, far] = [0, 8].map((place) => cardHoldersOf(world, branches(world)[place]).at(-1)!)
  const before = customersOf(world, 1002).length
  expect(await manager('GuiderV2MemberService/GetMemberInfo', { memberId: own.memberId })).toMatchObject({
    moblie: own.mobile,
    cardCode: own.cardCode,
  })
  for (const ask of [manager, area])
    expect(await ask('GuiderV2MemberService/GetMemberInfo', { memberId: far.memberId })).toBe(400)
  expect(customersOf(world, 1002)).toHaveLength(before)
})

test('guides don’t see what another guide’s member has looked at in the mall, or bought', async () => {
  const { token } = await signIn(server, 'area')
  const Authorization = (await login(token, 1003)).headers.get('authorization') ?? ''
  const order = await server.app.request('/mall/mobile/index.php?op=order_info&order_id=100200', {
    headers: { Authorization },
  })
  expect((await order.json()).code).toBe(400)
  const codeFor = async (employeeId: number) => {
    const { cardCode } = customersOf(server.sandbox!.world, employeeId).find((customer) => customer.id)!
    const reply = await server.app.request(`/mall/mobile/index.php?op=my_track&card_no=${cardCode}`, {
      headers: { Authorization },
    })
    return (await reply.json()).code
  }
  expect([await codeFor(1003), await codeFor(1002)]).toEqual([200, 400])
})

test("a guide's monthly sales are the same on the overview and in the ranking", async () => {
  const ask = await guide('manager', 1002)
  const { saleAmount } = await ask('GuiderV2PersonalSerivce/MonthOverview')
  const month = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 7)
  const board = await ask('GuiderV2RankService/Sale', {
    searchType: 'Shop',
    shopId: 11,
    searchDateType: 'ThisMonth',
    dateTime: `${month}-01`,
    skipCount: 0,
    maxResultCount: 10,
  })
  expect(board.guiderData.score).toBe(saleAmount)
  expect(board.data.map(({ shopRankNr }: { shopRankNr: number }) => shopRankNr)).toEqual([1, 2, 3, 4])
})
