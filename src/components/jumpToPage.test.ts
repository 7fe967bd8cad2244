import { beforeAll, beforeEach, expect, test } from 'vitest'
import { registerOtherPages, definePages, hasPage, inChinese, listedBillKinds, pages, registerPages } from '@/platform'
import { shownToast } from '@/platform/feedback/toast'
import { registerAllPages } from '@/routes'
import { jumpToPage } from './jumpToPage'

const page = { load: async () => ({ default: {} }) }

beforeAll(async () => {
  registerAllPages()
  await registerOtherPages()
  registerPages(
    definePages('jump', {
      start: page,
      loans: { ...page, bill: { name: ['loan', '样品借出单'], aliases: ['借出'], detail: 'jump/loan' } },
      loan: page,
      parcels: { ...page, bill: { name: ['parcel', '包裹单'], detail: 'jump/parcel', detailTakesOu: true } },
      parcel: page,
      search: { ...page, bill: { name: ['search', '样品查询'] } },
    }),
  )
})
beforeEach(() => pages.root.relaunch('jump/start'))

test.each([
  ['样品借出单', { id: 5, billNo: 77, ouId: 3 }, 'jump/loan?id=77'],
  ['借出', { billNo: 77 }, 'jump/loan'],
  ['包裹单', { id: 5, billNo: 77, ouId: 3 }, 'jump/parcel?id=77&ouId=3'],
  ['样品查询', {}, 'jump/search'],
])('a message about the bill type %s with %o opens its page', async (type, item, address) => {
  jumpToPage(type, { item })
  await expect.poll(() => pages.root.top?.address).toBe(address)
})

test('every bill type that messages are about has a page', () => {
  const bills = listedBillKinds()
  for (const name of ['网络订单', '盘点单', '采购退货出库单', '店铺申请', '销售变更单', '其它入库单'])
    expect(bills.some((bill) => [bill.name[1], ...(bill.aliases ?? [])].includes(name))).toBe(true)
  expect(bills.filter(({ detail }) => detail && !hasPage(detail))).toEqual([])
})

test('a bill type without a page shows a message', () => {
  jumpToPage('调拨单')
  expect(inChinese(shownToast.now!.text)).toBe('调拨单功能正在开发中...')
})
