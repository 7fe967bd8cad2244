import { afterEach, expect, test } from 'vitest'
import { openPage, plain, type Sent } from '#test/openPage'
import { inOrder, marginOf, monthsOf, type MarginRow } from './margin'
import './MarginMonths.vue'
import './MarginPage.vue'

const row = (billYear: number, billMonth: number, actualPayamount: number, costPrice: number): MarginRow => ({
  billYear,
  billMonth,
  actualPayamount,
  costPrice,
  shopId: 104,
  shopName: '武林店',
})
const rows: Record<string, MarginRow[]> = {
  shop: [row(2025, 1, 0, 10), row(2024, 12, 156_789, 100_000)],
  kind: [{ propertyValueName: '外套', actualPayamount: 0, costPrice: 5 }],
  brand: [{ brandName: '云麦', seriesId: 3, seriesName: '都市', actualPayamount: 10, costPrice: 5 }],
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (address?: string) =>
  (page = await openPage('pages/GrossMargin/GrossMargin', {
    storage: {
      apiUrl: {
        baseIP: 'https://erp.test',
        loginIP: 'https://login.test',
        pictrueIP: 'https://pictures.test',
        GrossMarginIP: address,
      },
    },
    replies: {
      'ModuleManagement/GetModulesTree': plain([{ moduleCode: 'GrossMargin' }]),
      'margins/ask': ({ fields }: Sent) => plain({ data: rows[String(fields.cost_type)] }) as never,
    },
  }))
afterEach(() => page?.close())

test('months are in calendar order, a margin without sales is 0, and unknown card types come first', () => {
  expect(monthsOf(rows.shop)).toEqual([
    { year: 2024, month: 12, label: '2024-12', sales: 16, margin: 36.2 },
    { year: 2025, month: 1, label: '2025-1', sales: 0, margin: 0 },
  ])
  expect(marginOf({ actualPayamount: 0, costPrice: 5 })).toBe(0)
  expect(
    inOrder(['B', 'X', 'A'].map((cardType) => ({ cardType, actualPayamount: 0, costPrice: 0 }))).map(
      ({ cardType }) => cardType,
    ),
  ).toEqual(['X', 'A', 'B'])
})

test('the gross margin page says if its service has no address, and sends no request', async () => {
  await open()
  expect(page.text()).toContain('毛利服务还没有配置地址')
  expect(page.sent('margins/ask')).toEqual([])
})

test('the margin begins with the latest month, and tapping a series filters the brands on and off', async () => {
  await open('https://erp.test/margins/ask')
  const asked = { cost_type: 'kind', ou_id: 3, bill_year: 2025, bill_month: 1, shop_id: '', series_id: '' }
  expect(page.sent('margins/ask')).toEqual([
    { cost_type: 'shop', ou_id: 3, bill_year: '', bill_month: '', shop_id: '', series_id: '' },
    asked,
  ])
  await page.tap('2024-12', '品牌')
  const series = document.querySelector<HTMLElement>('.fold-card [role="tab"]')!
  series.click()
  await page.settle()
  const december = { ...asked, cost_type: 'brand', bill_year: 2024, bill_month: 12 }
  expect(page.sent('margins/ask').slice(-2)).toEqual([december, { ...december, series_id: 3 }])
  series.click()
  await page.settle()
  expect(page.sent('margins/ask').at(-1)).toEqual(december)
  await page.tap('武林店')
  expect(page.sent('margins/ask').at(-1)).toEqual({ ...december, cost_type: 'kind', shop_id: 104 })
})
