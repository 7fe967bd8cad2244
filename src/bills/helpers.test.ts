import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser, type Sent } from '#test/openPage'
import { events } from '@/platform'
import { storage } from '#test/storage'
import { dateHandler } from './texts/billDates'
import { CHECK_SD0086 } from './review/newBillChecks'
import { getDefaultFinanceClass } from './header/lookups'
import { receivingInfo } from './header/receivingInfo'
import { retailPriceHandler } from './goods/retailPrice'
import { Sys0084Control } from './review/rights'

let page: Awaited<ReturnType<typeof openPage>>
const start = async (replies: object, user?: typeof storeUser) =>
  (page = await openPage('pages/scanTest/scanTest', { replies: { ...replies }, user }))
afterEach(() => {
  page?.close()
  vi.useRealTimers()
})

test('retail prices are loaded 100 lines at a time into the named field, if there is a price system', async () => {
  const lines = Array.from({ length: 250 }, (_, index) => ({
    skuId: index % 240,
    retailPrice: 1,
    inRetailPrice: undefined as unknown,
  }))
  const Price = ({ fields }: Sent) =>
    (fields.newestPriceProductDto as { id: number }[]).map(({ id }) => ({ skuId: id, retailPrice: id * 2 }))
  await start({ 'SysSystemManagement/GetAllList': [], 'Price/GetRetailPrice': Price })
  await retailPriceHandler(3, lines)
  expect(page.sent('Price/GetRetailPrice')).toEqual([])

  events.emit('TOKEN_UPDATED', { token: 'next', aliToken: 'Bearer next', refresh: false })
  page.replies['SysSystemManagement/GetAllList'] = [{ systemCode: 'MC' }]
  await retailPriceHandler({ ouId: 3, key: 'inRetailPrice' }, lines.slice(0, 120), lines.slice(120))
  expect(page.sent('Price/GetRetailPrice').map((fields) => (fields.newestPriceProductDto as []).length)).toEqual([
    100, 100, 50,
  ])
  expect([lines[239], lines[249]]).toMatchObject([{ retailPrice: 1, inRetailPrice: 478 }, { inRetailPrice: 18 }])
})

test("a shop that may not take part in a bill is stopped, and an office isn't checked", async () => {
  await start({})
  expect(await CHECK_SD0086(3)).toBe(true)
  page.close()
  await start({}, storeUser)
  const answer = CHECK_SD0086(3)
  await vi.waitFor(() => expect(page.sent('PublicManagement/GetSysSD0086')).toHaveLength(1))
  expect(await answer).toBe(false)
})

test('the default finance class is found whatever the case of its code', async () => {
  await start({
    'BasParaConfig/GetParasByCodes': [
      { paraCode: 'Sale0004', paraValue: ' ab1 ' },
      { paraCode: 'Sale0009', paraValue: '1' },
    ],
    'FinanceClass/GetFinanceClasssForBasPara': {
      items: [
        { id: 1, code: 'X', name: 'X' },
        { id: 2, code: 'AB1 ', name: '零售' },
      ],
      totalCount: 2,
    },
  })
  expect(await getDefaultFinanceClass(3)).toEqual({ id: 2, name: '零售' })
  // Kept for the organisation until the next sign-in.
  await getDefaultFinanceClass(3)
  expect(page.sent('BasParaConfig/GetParasByCodes')).toHaveLength(1)
  expect(storage.get('ouId')).toBe(3)
})

test.each([
  [59_999, '59秒前'],
  [60_000, '1分钟前'],
  [3_600_000, '1小时前'],
  [86_400_000, '1天前'],
])('a change %i ms ago is shown as "%s"', (ago, text) => {
  vi.useFakeTimers({ now: new Date('2026-12-23T04:00:00Z') })
  const bill = {
    createdTime: '2026-12-01T04:00:00Z',
    createdBy: '王',
    modifiedTime: new Date(Date.now() - ago),
    modifiedBy: '李',
  }
  expect(dateHandler(bill, (_key, fallback) => fallback)).toBe(`开单日期: 2026/12/01, 更新于 李 ${text}`)
})

test.each<[string | undefined, { userId: number; isStore: boolean }, boolean]>([
  ['0', { userId: 1, isStore: true }, true],
  ['1', { userId: 1, isStore: false }, false],
  [undefined, { userId: 2, isStore: true }, true],
  ['2', { userId: 1, isStore: false }, true],
  ['2', { userId: 1, isStore: true }, false],
  ['3', { userId: 2, isStore: false }, false],
])('Sys0084 %s lets %o change the bill of user 2: %s', (value, user, may) => {
  expect(Sys0084Control(value, user, 2)).toBe(may)
  // A bill that names nobody isn't closed to its maker.
  for (const nobody of [undefined, null, 0, '']) expect(Sys0084Control(value, user, nobody)).toBe(value !== '3')
})

test("the receiver's address is the warehouse's default one, else the first, else empty", () => {
  const [first, usual] = [
    { contactPerson: '甲', phone: '021' },
    { contactPerson: '乙', moblie: '138', phone: '021', isDefault: true },
  ]
  expect(receivingInfo([first, usual])).toMatchObject({ receiverName: '乙', receiverPhone: '138' })
  expect(receivingInfo([first])).toMatchObject({ receiverName: '甲', receiverPhone: '021', completeAddress: '' })
  expect(receivingInfo()).toMatchObject({ receiverName: '' })
})
