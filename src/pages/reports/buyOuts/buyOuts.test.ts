import { afterEach, expect, test } from 'vitest'
import { device } from '@/platform'
import { customerUser, officeUser, openPage, type Replies, type Sent } from '#test/openPage'
import './BalancePage.vue'
import './OrdersPage.vue'

const balances = 'ScBuyOutBalanceManagement'
const orders = 'ScBuyOutOrderTrackManagement'
const rows = (count: number, make: (index: number) => object) =>
  Array.from({ length: count }, (_, index) => ({
    shopName: `店${index}`,
    shopId: index + 1,
    sBillNo: '',
    availableAmount: 12.5,
    ...make(index),
  }))
const paged =
  (all: object[]) =>
  ({ fields }: Sent) => ({
    pagedResultDtoList: { items: all.slice(0, Number(fields.maxResultCount)), totalCount: all.length },
  })
const replies: Replies = {
  [`${balances}/QueryAllBalance`]: paged(rows(25, () => ({}))),
  [`${balances}/QueryAllDtlBalance`]: paged(rows(1, () => ({ sBillNo: 'MD1' }))),
  [`${balances}/QueryAllOrderDay`]: {
    items: [
      {
        id: 'a',
        shopId: 1,
        shopName: '店0',
        sBillNo: 'MD1',
        typeName: '买断收款',
        amount: 12.5,
        balanceAmount: 12.5,
        createdTime: '2027-01-20T02:00:00Z',
      },
    ],
    totalCount: 1,
  },
  'ShopManagement/GetAllForSelect': {
    items: [
      { id: 7, shopName: '宁波店' },
      { id: 8, shopName: '扬州店' },
    ],
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, user = officeUser, storage = {}, more: Replies = {}) =>
  (page = await openPage(`pages/Report/${route}`, { user, storage, replies: { ...replies, ...more } }))
afterEach(() => page.close())

test('more buy-out balances load from row 1 again, and a shop opens its orders and their transactions', async () => {
  await open('buyoutBalance/index')
  expect(page.text()).toContain('前 10 家店铺合计 可用余额 125.00')
  for (let more = 0; more < 2; more++) await page.scroll()
  expect(
    page.sent(`${balances}/QueryAllBalance`).map(({ skipCount, maxResultCount }) => [skipCount, maxResultCount]),
  ).toEqual([
    [0, 10],
    [0, 20],
    [0, 30],
  ])
  await page.tap('店3')
  expect(page.sent(`${balances}/QueryAllDtlBalance`)).toMatchObject([{ shopIds: [4], billCode: '' }])
  await page.tap('MD1')
  expect(page.sent(`${balances}/QueryAllOrderDay`)).toMatchObject([{ shopIds: [1], billCode: 'MD1' }])
  expect(page.text()).toContain('买断收款 12.50')
  await page.tap('店铺余额表')
  expect(page.sent(`${balances}/QueryAllBalance`).at(-1)).toMatchObject({ billCode: '' })
})

test('a typed order number stays when another tab is chosen', async () => {
  await open('buyoutBalance/index', customerUser, { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } })
  await page.tap('店铺订单余额表', '筛选')
  await page.type('单号', 'MD1')
  await page.tap('确定', '店铺流水余额表')
  expect(page.sent(`${balances}/QueryAllOrderDay`).at(-1)).toMatchObject({ billCode: 'MD1' })
})

test('buy-out orders are listed by shop, which the office must choose and a customer already has', async () => {
  await open('buyoutBalance/index')
  await page.tap('店铺订单余额表')
  expect(document.body.textContent).toContain('高级筛选里店铺必选')
  expect(page.sent(`${balances}/QueryAllDtlBalance`)).toEqual([])
  page.close()
  await open('buyoutBalance/index', customerUser, { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } })
  await page.tap('店铺订单余额表')
  expect(page.sent(`${balances}/QueryAllDtlBalance`)).toMatchObject([{ shopIds: [7, 8] }])
})

test('on a phone a transaction names its shop, unless one shop was chosen', async () => {
  device.isPad = false
  await open('buyoutBalance/index', customerUser, { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } })
  await page.tap('店铺流水余额表')
  expect(page.text()).toContain('店0 · MD1')
  device.isPad = true
})

test('a buy-out order shows its dates, and leaves an unknown payment date empty', async () => {
  const row = { shopId: 7, shopName: '宁波店', qty: 10, inQty: 4, notInQty: 6, amount: 99 }
  await open(
    'buyoutOrderTracking/buyoutOrderTracking',
    customerUser,
    { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } },
    {
      [`${orders}/GetProductOrder`]: ({ fields }: Sent) => ({
        pagedResultDtoList: { items: [{ ...row, ...(fields.Type ? { billCode: 'MD9' } : {}) }], totalCount: 1 },
      }),
      [`${orders}/GetDateTimeQuery`]: [
        {
          shopBillCode: 'MD9',
          billCode: 'DB1',
          effectTime: '2027-01-02T12:00:00Z',
          estimateTime: '3000-12-31T00:00:00Z',
        },
      ],
    },
  )
  await page.tap('宁波店')
  expect(page.sent(`${orders}/GetProductOrder`)).toMatchObject([
    { Type: 0, ShopId: [7, 8] },
    { Type: 1, ShopId: [7], BillCode: '', BarCode: '' },
  ])
  await page.tap('MD9')
  expect(page.sent(`${orders}/GetDateTimeQuery`)).toEqual([{ billCode: 'MD9' }])
  expect(page.text()).toMatch(/宁波店.*DB1.*2027\/01\/02 预计付款日期(?! 3000)/)
})
