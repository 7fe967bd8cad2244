import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { money, total } from '../engine/views'
import { signIn } from '../testing'
import { dateOf, dayAt, dayOf, lastDate } from '../world/clock'
import { branches } from '../world/branches'
import { days } from './spans'
import { monthlyTarget, setTarget, targetDays, targetOf } from './targets'

const server = createServer({ sandbox: { pastSales: true } })
const { world } = server.sandbox!
const { year, month } = dateOf(dayOf(Date.now()))
const [first, last] = [dayAt(year, month - 1, 1), dayAt(year, month - 1, lastDate(year, month - 1))]
const span = days(first, last)
const dateOfMonth = { year: dateOf(first).year, month: dateOf(first).month }
const asked = {
  ouIds: [3],
  dateTimeStart: new Date(span.from).toISOString(),
  dateTimeEnd: new Date(span.until).toISOString(),
  maxResultCount: 999,
}
const plate = 'report:BossExclusivePlateManagement'

test('sales and targets of shops add up to areas and the company, and one shop and a clerk in it fall behind', async () => {
  const ask = await signIn(server, 'office')
  const sums = (rows: object[]) => ['payamount', 'saleTarget'].map((field) => money(total(rows as never, field)))
  const theatres = (await ask(`${plate}/SearchSalesTargetDetailsByOp`, asked)).items
  expect(sums((await ask(`${plate}/SearchSalesTargetDetails`, asked)).items)).toEqual(sums(theatres))
  for (const theatre of theatres) {
    const provinces = (await ask(`${plate}/SearchSalesTargetDetailsByOp`, { ...asked, opAreaId: theatre.opAdreaId }))
      .items
    expect(sums(provinces)).toEqual(sums([theatre]))
    for (const province of provinces)
      expect(
        sums((await ask(`${plate}/SearchSalesTargetDetails`, { ...asked, opAreaId: province.opAdreaId })).items),
      ).toEqual(sums([province]))
  }
  const shops = (await ask(`${plate}/SearchSalesTargetDetails`, asked)).items as {
    shopId: number
    shopName: string
    completionRate: number
  }[]
  const [weak] = [...shops].sort((one, other) => one.completionRate - other.completionRate)
  expect([weak.shopName, weak.completionRate < 75]).toEqual(['武林店', true])
  const clerks = (await ask(`${plate}/EmployyeDetails`, { ...asked, shopIds: [weak.shopId] })).items as {
    saleTarget: number
    completionRate: number
  }[]
  const rates = clerks
    .filter(({ saleTarget }) => saleTarget)
    .map(({ completionRate }) => completionRate)
    .sort((one, other) => one - other)
  expect(rates[0]).toBeLessThan(rates[1] * 0.7)
})

test("a shop that closed before the period isn't counted in any report", async () => {
  const ask = await signIn(server, 'office')
  const { dateTimeStart, dateTimeEnd } = asked
  const flagship = { ...asked, ouAreas: [{ ouId: 3, areaId: 0 }] }
  const sources = (await ask('report:BossFlagshipManagement/SearchFlagShipPosSale', flagship)).items
  const provinces = await Promise.all(
    [1, 2].map((areaParentId) =>
      ask('retailreport:BiReportDay/GetBiReportDataDtl', {
        ouIds: [3],
        areaParentId,
        startTime: dateTimeStart,
        endTime: dateTimeEnd,
      }),
    ),
  )
  const ranked = await ask(`${plate}/SearchSalesTargetDetails`, asked)
  const month = await ask('retailreport:BiStoreRetailReport/GetShopTargetSum', {
    ouId: 3,
    ...dateOfMonth,
    maxResultCount: 999,
  })
  expect([total(sources, 'dataSourceStoreQty'), total(provinces.flat(), 'shopCount'), month.totalCount]).toEqual(
    Array(3).fill(ranked.totalCount),
  )
})

test('连带率 means pieces per bill in every report, even where it is written in percent', async () => {
  const ask = await signIn(server, 'office')
  const [startTime, endTime] = [asked.dateTimeStart, asked.dateTimeEnd]
  const [{ jointRate }, [{ associateRateRadio }], { storeList }] = await Promise.all([
    ask('retailreport:BiStoreRetailReport/GetShopInfo', { ouId: 3, shopId: 101, ...dateOfMonth }),
    ask('retailreport:BiReportDay/GetBiReportDataDtl', { ouIds: [3], shopId: 101, startTime, endTime }),
    ask('report:BossFlagshipManagement/SearchFlagShipTopAreaShopSale', {
      ...asked,
      ouAreas: [{ ouId: 3, areaId: 11 }],
    }),
  ])
  const { topAreaStoreScore } = storeList.items.find(({ storeId }: { storeId: number }) => storeId === 101)
  expect(jointRate).toBeGreaterThan(1)
  expect([associateRateRadio, topAreaStoreScore / 100].map((rate) => money(rate))).toEqual([jointRate, jointRate])
})

test('a store manager sees only their shop and its staff, and is refused an unknown organisation', async () => {
  const ask = await signIn(server, 'manager')
  const names = async (method: string, field: string) =>
    (await ask(`${plate}/${method}`, asked)).items.map((row: Record<string, string>) => row[field])
  expect(await names('SearchSalesTargetDetails', 'shopName')).toEqual(['人民路店'])
  expect(await names('EmployyeDetails', 'employeeName')).not.toContain('张雨晴')
  expect(await ask(`${plate}/SearchSalesTargetDetails`, { ...asked, ouIds: [77] })).toEqual({
    refused: '您不能查看该组织',
  })
})

test('a store manager sees all shops ranked but only their own amount, and no future month', async () => {
  const ask = await signIn(server, 'manager')
  const report = 'retailreport:BiStoreRetailReport'
  const asked = { ouId: 3, shopId: 11, year, month }
  const rows = (await ask(`${report}/GetTradeOuInfo`, asked)) as { shopName: string; actualPayamount: number | null }[]
  expect([
    rows.length > 40,
    rows.filter(({ actualPayamount }) => actualPayamount !== null).map(({ shopName }) => shopName),
  ]).toEqual([true, ['人民路店']])
  expect(await ask(`${report}/GetTradeInfo`, { ...asked, shopId: 102 })).toEqual({ refused: '您不能查看该店铺' })
  expect(await ask(`${report}/GetTradeInfo`, { ...asked, year: year + 1 })).toEqual({ refused: '该月份还没有开始' })
})

test('a target set day by day applies to each period, kind of target and clerk', () => {
  const shop = branches(world).find(({ shopName }) => shopName === '宁波天一店')!
  const whose = { shop, year, month }
  const length = lastDate(year, month)
  setTarget(
    world,
    whose,
    Array.from({ length }, (_, index) => (index ? 10_000 : 50_001)),
  )
  const begin = dayAt(year, month, 1)
  expect([
    monthlyTarget(world, shop, year, month),
    targetOf(world, [shop], begin, begin + 1),
    targetOf(world, [shop], begin, begin, { kind: 2 }),
  ]).toEqual([50_001 + (length - 1) * 10_000, 60_001, 22_500])
  const ofClerks = shop.clerks.map(({ id }) => targetDays(world, { ...whose, clerkId: id })[0])
  expect(ofClerks.reduce((sum, day) => sum + day)).toBe(50_001)
})

test('the number of shops is the same by theatre, by province and shop by shop', async () => {
  const ask = await signIn(server, 'office')
  const asked = { ouIds: [3], searchType: 1, skipCount: 0, maxResultCount: 99 }
  const details = async (more: object = {}) =>
    (await ask('report:BossExclusivePlateManagement/SearchShopDataDetails', { ...asked, ...more })).items as {
      shopCount: number
      opAreaId: number
    }[]
  const count = (rows: { shopCount: number }[]) => rows.reduce((sum, { shopCount }) => sum + shopCount, 0)
  const theatres = await details()
  expect(count(theatres)).toBe(
    (await ask('report:BossExclusivePlateManagement/SerchShopCount', { ouIds: [3] })).businessCount,
  )
  const provinces = await details({ opAreaId: theatres[0].opAreaId })
  expect(count(provinces)).toBe(theatres[0].shopCount)
  expect(await details({ opAreaId: provinces[0].opAreaId })).toHaveLength(provinces[0].shopCount)
})
