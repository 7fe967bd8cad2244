import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { dateOf, dayAt, lastDate } from '../world/clock'
import { days } from '../book/spans'
import { signIn } from '../testing'

const server = createServer({ sandbox: { pastSales: true } })
async function guide(code: string, employeeId: number) {
  const { token } = await signIn(server, code)
  const login = await server.app.request(
    `/ewms/api/services/app/GuiderV2Login/AppEmployeeLogin?groupId=1&employeeId=${employeeId}`,
    { method: 'POST', headers: { Authorization: `Bearer ${token}` } },
  )
  const headers = {
    Authorization: `Bearer ${token}`,
    miniauthorization: login.headers.get('authorization') ?? '',
    'Content-Type': 'application/json',
  }
  return async (path: string, body: object = {}) => {
    const { result, error } = await (
      await server.app.request(path.replace(':', '/api/services/app/'), {
        method: 'POST',
        headers,
        body: JSON.stringify(body),
      })
    ).json()
    return error ? { refused: error.message } : result
  }
}
const totals = '/ewms:CommissionManagement/SearchTotalDataOfCommission'
const withdraw = '/ewms:CommissionManagement/ApplyCommissionWithdraw'

test("a guide can't withdraw the same commission twice, or another guide's commission", async () => {
  const [manager, area] = [await guide('manager', 1002), await guide('area', 1003)]
  const named = { groupId: 1, employeeId: 3 }
  const [before, others] = [await manager(totals, named), await area(totals, named)]
  expect(before.settlementAmount).not.toBe(others.settlementAmount)
  expect(await manager(withdraw, { ...named, withdrawAmount: 10.5 })).toHaveProperty('billCode')
  expect((await manager(totals, named)).settlementAmount).toBeCloseTo(before.settlementAmount - 10.5, 5)
  expect((await area(totals, named)).settlementAmount).toBe(others.settlementAmount)
  expect(await manager(withdraw, { ...named, withdrawAmount: before.settlementAmount })).toEqual({
    refused: '提现金额超过可提现金额',
  })
  expect(
    (
      await manager('/ewms:CommissionManagement/SearchCommissionWithdrawDtlByEm', {
        ...named,
        withdrawalStatus: 1,
        skipCount: 0,
        maxResultCount: 10,
      })
    ).items,
  ).toMatchObject([{ withdrawAmount: 10.5, withdrawalStatus: 1 }])
})

test('a month’s commission is the same in the summary, the bills behind it and the ranking', async () => {
  const ask = await guide('manager', 1002)
  const local = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10).replaceAll('-', '/')
  const days = { startDate: `${local.slice(0, 8)}01 00:00:00`, endDate: `${local} 23:59:59` }
  const service = '/settleaccount:ScCommissionEnquiryManagement'
  const { sumCommissionAmount } = await ask(`${service}/GetMyCommission`, days)
  const { items } = await ask(`${service}/GetMyCommissionFlowing`, {
    ...days,
    type: 0,
    commissionTypeids: [0],
    skipCount: 0,
    maxResultCount: 1000,
  })
  const { dtl } = await ask(`${service}/GetCommissionTypeRank`, {
    ...days,
    employeeIds: [1002],
    isReturnRank: true,
    maxResultCount: 10,
  })
  expect(
    items.reduce((sum: number, { commissionAmount }: { commissionAmount: number }) => sum + commissionAmount, 0),
  ).toBeCloseTo(sumCommissionAmount, 5)
  expect(dtl[0].sumCommissionAmount).toBe(sumCommissionAmount)
  // The rule always counts the whole month, whatever days are requested.
  const { tacticList } = await ask(`${service}/GetMyCommission`, { ...days, startDate: `${local} 00:00:00` })
  expect(tacticList).toMatchObject([{ commissionAmount: sumCommissionAmount }])
})

test('a guide sees the same monthly target and sales as the office', async () => {
  const [ask, office] = [await guide('manager', 1002), await signIn(server, 'office')]
  const { year, month } = dateOf()
  const { from, until } = days(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))
  const { items } = await office('scrpt:RptScPerformanceEmpManagement/GetEmpPerformanceList', {
    ouId: 3,
    shopId: 11,
    startTime: new Date(from).toISOString(),
    endTime: new Date(until).toISOString(),
    skipCount: 0,
    maxResultCount: 99,
  })
  const own = items.find(({ employeeId }: { employeeId: number }) => employeeId === 1002)
  const shown = await ask('/ewms:GuiderV2/MonthDetail', { shopId: 11 })
  expect([shown.saleAmount, shown.saleTarget]).toEqual([own.finishedPerformanceAmount, own.saleTarget])
})
