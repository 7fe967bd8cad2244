import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { dateOf, dayAt, lastDate } from '../world/clock'
import { days } from '../book/spans'
import { money, total } from '../engine/views'
import { signIn, type Ask } from '../testing'

let office: Ask, manager: Ask, partner: Ask
beforeAll(async () => {
  const server = createServer({})
  ;[office, manager, partner] = [
    await signIn(server, 'office'),
    await signIn(server, 'manager'),
    await signIn(server, 'partner'),
  ]
})
const { year, month } = dateOf()
const line = (expenseItemSubjectId: number, expenseAmount: number) => ({ id: 0, expenseItemSubjectId, expenseAmount })

test("an audited expense bill counts in the shop's costs until its audit is reversed", async () => {
  const bill = {
    id: 0,
    ouId: 3,
    shopId: 11,
    date: `${year}-${month}-01 00:00:00`,
    dtls: [line(701, 3200.5), line(702, 812.25)],
    attachments: [],
  }
  const { id } = await manager('settleaccount:ShopExpense/Create', bill)
  expect((await manager('settleaccount:ShopExpense/Create', bill)).refused).toContain('已有费用单')
  expect((await manager('settleaccount:ShopExpense/Create', { ...bill, shopId: 12 })).refused).toBe('您不能查看该店铺')
  const profit = async () =>
    (
      await office('retailreport:BiStoreProfitReport/GetBiStoreReportDataAll', {
        shopIds: [11],
        ouIds: [],
        startTime: `${year}-${month}-01`,
        endTime: `${year}-${month}-28`,
      })
    ).shopAmount
  const before = await profit()
  await manager('settleaccount:ShopExpense/Send', { id })
  expect((await manager('settleaccount:ShopExpense/Audit', { id })).refused).toBe('您没有审核权限')
  expect(await office('settleaccount:ShopExpense/Audit', { id })).toMatchObject({ succeeded: true })
  expect(Math.round(((await profit()) - before) * 100)).toBe(401_275)
  expect((await manager('settleaccount:ShopExpense/Update', { ...bill, id })).refused).toContain('不能修改')
  const { shopRegisterAmountDto } = await manager('settleaccount:ScExpenseSettlementMonth/GetAppMonthList', {
    shopId: 11,
    dateTime: `${year}/${month}/1 00:00:00`,
  })
  expect(shopRegisterAmountDto).toMatchObject([{ id, status: 4, amortizedAmount: 3200.5 }, { amortizedAmount: 812.25 }])
  await office('settleaccount:ScExpenseSettlementMonth/AntiAudit', { id: String(id) })
  expect(await profit()).toBe(before)
})

test("a shop's saved monthly target is listed, and a second one for that month is refused", async () => {
  const next = new Date(year, month, 1)
  const [y, m] = [next.getFullYear(), next.getMonth() + 1]
  const dayLst = Array.from({ length: new Date(y, m, 0).getDate() }, (_, index) => ({
    targetDate: `${y}/${m}/${index + 1}`,
    saleTarget: index ? 0 : 1000,
  }))
  const record = {
    ouId: 3,
    shopId: 11,
    year: y,
    targetMonth: `${y}-${String(m).padStart(2, '0')}-01 00:00:00`,
    saleTarget: 1000,
    dayLst,
  }
  const { id } = await manager('settleaccount:ScShopMonthTarget/Create', record)
  expect((await manager('settleaccount:ScShopMonthTarget/Create', record)).refused).toContain('已有目标')
  const { items } = (
    await manager('settleaccount:ScShopMonthTarget/GetList', { shopIds: [11], years: String(y), month: m - 1 })
  ).pagedResultDtoList
  expect(items).toMatchObject([{ id, saleTarget: 1000, status: 0 }])
})

test("a day's service fee and deposit change equal the sums over its bills and their goods", async () => {
  const day = new Date(Date.now() - 9 * 86_400_000)
  const text = `${day.getFullYear()}-${String(day.getMonth() + 1).padStart(2, '0')}-${String(day.getDate()).padStart(2, '0')}`
  const ask = (call: string, body: object) => partner(`settleaccount:ScGoodsPaymentSettlementOrder/${call}`, body)
  const {
    items: [{ id, serverAmount }],
  } = await ask('GetAll', { shopIds: [13], actDateTimeStart: `${text}T00:00:00`, actDateTimeEnd: `${text}T23:59:59` })
  const sum = (rows: { serviceAmount: number }[]) =>
    Math.round(rows.reduce((all, { serviceAmount }) => all + serviceAmount, 0) * 100) / 100
  const { posList } = await ask('GetGoodsPaymentDtl', { id })
  const goods = await Promise.all(
    posList.map(({ posCode }: { posCode: string }) => ask(`GetGoodsPaymentDtlDtl?posCode=${posCode}`, {})),
  )
  expect([sum(posList), sum(goods.flat())]).toEqual([serverAmount, serverAmount])

  // The amounts that were taken from the deposit must add up in the same way.
  const { items: changes } = await partner('settleaccount:ScShopDepositDayb/GetDepositDaybDtlList', {
    shopId: 13,
    changeStarTime: `${text}T00:00:00`,
    changeEndTime: `${text}T23:59:59`,
  })
  const ofDeposit = (rows: object[]) => money(total(rows, 'preDepositDeduction'))
  expect(changes).toHaveLength(1)
  expect([ofDeposit(posList), ofDeposit(goods.flat())]).toEqual([-changes[0].changeAmount, -changes[0].changeAmount])
})

test('only the partner withdraws the partner’s money, and only after signing', async () => {
  const place = { shopId: 13, ouid: 3, shopCode: 'HH0013' }
  const { resultInfo } = await partner('settleaccount:Withdrawal/GetShopSignContract', place)
  expect(resultInfo.allAmount).toBeGreaterThan(1)
  expect(
    await partner('settleaccount:Withdrawal/WithdrawalbyPartnersNew', {
      shopId: 13,
      ouId: 3,
      amount: 1,
      partnerBankId: 1,
    }),
  ).toEqual({ withdrawalStatus: 1, message: '请先完成签约' })
  expect((await manager('settleaccount:Withdrawal/GetShopSignContract', place)).refused).toBe('您不能查看该店铺')
})

test("a partner's profit matches the profit report of the shop, and other shops have none", async () => {
  const profit = (ask: Ask, shopId: number) =>
    ask('settleaccount:ScPartnerProfit/GetPartnerProfit', { shopId, dateTime: `${year}/${month}/1 00:00:00` })
  const own = await profit(partner, 13)
  // The shop's rent and wages count as in the shop's own profit report.
  const span = days(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))
  const [startTime, endTime] = [span.from, span.until].map((at) => new Date(at).toISOString())
  const { items } = await office('retailreport:BiStoreProfitReport/GetBiStoreShopReportDate', {
    shopId: 13,
    startTime,
    endTime,
  })
  expect(items).toMatchObject([{ shopAmount: own.shopRegistrationAmount, grossProfit: own.grossProfit }])
  expect((await profit(manager, 11)).refused).toBe('人民路店不是合伙人店铺')
})
