import { expect, test } from 'vitest'
import type { Sent } from '#test/backEnd'
import { openPage, storeUser } from '#test/openPage'
import { serverTime } from '@/common'
import { pageAddress } from '@/platform'
import './TargetList.vue'
import './TargetPage.vue'

const folder = 'pages/financial/monthlyPerformanceTarget'
const record = (saleTarget: number) => ({
  id: 5,
  ouId: 3,
  ouName: '示范零售',
  shopId: 11,
  shopName: '人民路店',
  status: 0,
  targetMonth: '2027-01-01T00:00:00',
  saleTarget,
  dayLst: Array.from({ length: 31 }, (_, index) => ({
    // Midnight in the shop, which is another date in London.
    targetDate: new Date(2027, 0, index + 1).toISOString(),
    saleTarget: index ? 0 : saleTarget,
  })),
})
let month = 30_000
const display = { id: 1, targetId: 1, targetDisplayName: '销售目标' }
const replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true },
  'ScTargetDisplay/GetAllList': [display],
  'ScTargetDisplay/GetOuTargetDisplayList': [{ targetDisplayList: [display] }],
  'ScShopMonthTarget/GetList': () => ({ pagedResultDtoList: { items: [record(month)], totalCount: 1 } }),
  'ScShopMonthTarget/GetMonthInfo': () => record(month),
  'ScShopMonthTarget/Update': {},
  'ScShopMonthTarget/Send': { succeeded: true },
}

/** The field is still in use, so it isn't rounded yet. */
async function typeMonth(page: Awaited<ReturnType<typeof openPage>>, value: string) {
  const field = page.find('销售目标')
  const input = field.closest('label')?.querySelector('input') ?? (field as HTMLInputElement)
  input.value = value
  input.dispatchEvent(new Event('input', { bubbles: true }))
  await page.settle()
}

test('submitting a target asks first if it has changed since it was shown', async () => {
  month = 30_000
  const page = await openPage(`${folder}/monthlyPerformanceTarget`, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies,
  })
  await page.settle()
  month = 60_000
  await page.tap('送审')
  expect(page.text()).toContain('销售目标 30,000 → 60,000')
  await page.tap('先看一看')
  expect(page.sent('ScShopMonthTarget/Send')).toEqual([])
  await page.tap('送审')
  expect(page.sent('ScShopMonthTarget/Send')).toHaveLength(1)
  page.close()
})

test.each([
  ['保留现在的', 60_000, 60_000],
  ['用我填写的', 30_000, 967.75],
])(
  'saving a new split asks whose target counts if a colleague has changed it: %s',
  async (choice, saleTarget, firstDay) => {
    month = 30_000
    const page = await openPage(pageAddress(`${folder}/monthlyShopPerformanceTargetDetail`, { parame: { id: 5 } }), {
      replies,
    })
    await page.settle()
    await page.tap('按天拆分', '按权重设置日目标')
    month = 60_000
    await page.tap('保存')
    expect(page.text()).toContain('销售目标：您填写 30,000，现在是 60,000')
    await page.tap(choice)
    const [sent] = page.sent('ScShopMonthTarget/Update') as ReturnType<typeof record>[]
    expect([sent.saleTarget, sent.dayLst[0].saleTarget]).toEqual([saleTarget, firstDay])
    page.close()
  },
)

test('typed daily targets stay when the month’s changes, though the record still names a plan', async () => {
  month = 30_000
  const planned = { ...record(month), monthDtlLst: [{ targetType: 1, tacticId: 4, tacticName: '周末双倍' }] }
  const page = await openPage(pageAddress(`${folder}/monthlyShopPerformanceTargetDetail`, { parame: { id: 5 } }), {
    replies: { ...replies, 'ScShopMonthTarget/GetMonthInfo': planned },
  })
  await page.settle()
  await typeMonth(page, '40000')
  await page.tap('保存', '仍要保存')
  const [sent] = page.sent('ScShopMonthTarget/Update') as ReturnType<typeof record>[]
  expect([sent.saleTarget, sent.dayLst[0].saleTarget]).toEqual([40_000, 30_000])
  page.close()
})

test('amounts by weekday change nothing if none was typed', async () => {
  month = 30_000
  const page = await openPage(pageAddress(`${folder}/monthlyShopPerformanceTargetDetail`, { parame: { id: 5 } }), {
    replies,
  })
  await page.settle()
  await page.tap('按天拆分', '按星期录入', '确定')
  expect(document.querySelector<HTMLInputElement>('.target input')!.value).toBe('30000')
  page.close()
})

test('a new month is saved with the chosen organisation’s targets, and without page-only fields', async () => {
  const more = { id: 2, targetId: 2, targetDisplayName: '客单价' }
  const page = await openPage(
    pageAddress(`${folder}/monthlyShopPerformanceTargetDetail`, { parame: { id: 0, ouId: 3 } }),
    {
      replies: {
        ...replies,
        'ScTargetDisplay/GetAllList': ({ fields }: Sent) => (Number(fields.OuId) === 4 ? [display, more] : [display]),
        'OuManagement/GetOusByTypePage': { items: [{ id: 4, ouCode: 'HD', ouName: '华东' }], totalCount: 1 },
        'ShopManagement/GetAllForSelect': { items: [{ id: 11, shopCode: 'R', shopName: '人民路店' }], totalCount: 1 },
        'ScShopMonthTarget/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } },
        'ScShopMonthTarget/Create': { id: 6 },
      },
    },
  )
  await page.settle()
  await page.tap('组织', '华东')
  await page.tap('店铺*', '人民路店')
  await typeMonth(page, '90000')
  await page.tap('保存', '仍要保存')
  const [sent] = page.sent('ScShopMonthTarget/Create')
  expect(sent).toMatchObject({ ouId: 4, shopId: 11, saleTarget: 90_000, memberSaleTarget: 0 })
  expect(Object.keys(sent).filter((field) => field.includes(' '))).toEqual([])
  page.close()
})

test('a reset of the filters keeps the year, because that is chosen beside them', async () => {
  const page = await openPage(`${folder}/monthlyPerformanceTarget`, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies,
  })
  await page.settle()
  const year = serverTime().getFullYear()
  await page.tap('年份', `${year - 1}年`)
  expect(page.find('筛选').className).not.toContain('filtered')
  await page.tap('筛选', '重置', '确定')
  expect(page.sent('ScShopMonthTarget/GetList').map(({ years }) => years)).toEqual([`${year}`, `${year - 1}`])
  page.close()
})

test('the list turns to the month whose targets were just set', async () => {
  const page = await openPage(`${folder}/monthlyPerformanceTarget`, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies: { ...replies, 'ScShopMonthTarget/Create': { id: 6 } },
  })
  await page.settle()
  await page.tap('新增目标')
  await typeMonth(page, '90000')
  await page.tap('保存')
  await page.tap('仍要保存')
  const now = new Date()
  const next = new Date(now.getFullYear(), now.getMonth() + 1, 1)
  expect(page.sent('ScShopMonthTarget/GetList').at(-1)).toMatchObject({
    years: String(next.getFullYear()),
    month: next.getMonth(),
  })
  page.close()
})

test('after a target was set for another shop, the list shows that shop', async () => {
  const shops = [
    { id: 11, shopCode: 'R', shopName: '人民路店' },
    { id: 12, shopCode: 'H', shopName: '湖滨店' },
  ]
  const page = await openPage(`${folder}/monthlyPerformanceTarget`, {
    replies: {
      ...replies,
      'ShopManagement/GetAllForSelect': { items: shops, totalCount: 2 },
      'ScShopMonthTarget/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } },
      'ScShopMonthTarget/Create': { id: 6 },
    },
  })
  await page.tap('筛选', '店铺', '人民路店', '确定', '新增目标')
  await page.tap('店铺*', '湖滨店')
  await typeMonth(page, '90000')
  await page.tap('保存', '仍要保存')
  expect(page.sent('ScShopMonthTarget/Create')).toMatchObject([{ shopId: 12 }])
  expect(page.sent('ScShopMonthTarget/GetList').at(-1)).toMatchObject({ ouIds: [3], shopIds: [12], shopName: '湖滨店' })
  expect(page.stack.top!.route).toBe(`${folder}/monthlyPerformanceTarget`)
  page.find('湖滨店')
  page.close()
})
