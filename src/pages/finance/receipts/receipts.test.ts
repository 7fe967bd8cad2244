import { expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { customerUser, openPage, plain, type Sent } from '#test/openPage'
import './DeliveriesPage.vue'
import './LinesPage.vue'
import './SummaryPage.vue'

const line = (id: number, confirmUserName = '', qty = 2) => ({
  billno: `XC${id}`,
  confirmUserName,
  shortname: '杭州分公司',
  checkdate: '2026-10-05 02:00:00',
  orderNum: 1,
  cardname: '',
  materialcode: '',
  materialshortname: '',
  unitname: '件',
  sizename: 'M',
  qty,
})
test('deliveries can be confirmed even if somebody else has confirmed one of them meanwhile', async () => {
  settings.receiptService = 'https://receipts.test'
  const page = await openPage('pages/financial/receiptConfirmation/confirmDetails', {
    user: customerUser,
    storage: {
      confirmKV: {
        type: 2,
        BillNos: 'XC1,XC2',
        CompanyIDs: '3',
        OuIds: 3,
        saleBillConfirmId: [1, 2],
        confirmCustId: '501',
      },
    },
    replies: {
      'query/detail': plain({ code: 200, data: [line(1, '陈晨'), line(2)] }),
      'confirmation/confirm': plain({ code: 200, data: true }),
    },
  })
  await page.settle()
  expect(page.text()).not.toContain('XC1')
  await page.tap('确认', '确定')
  expect(page.sent('confirmation/confirm')).toMatchObject([{ saleBillConfirmId: [2] }])
  expect(JSON.parse(sessionStorage.getItem('confirmedReceipts')!)).toEqual([1, 2])
  page.close()
})

test('a customer who confirms a delivery is asked first if its quantity has changed from 1 to 2', async () => {
  settings.receiptService = 'https://receipts.test'
  let qty = 1
  const page = await openPage('pages/financial/receiptConfirmation/confirmDetails', {
    user: customerUser,
    storage: { confirmKV: { type: 2, BillNos: 'XC2', saleBillConfirmId: [2], confirmCustId: '501' } },
    replies: {
      'query/detail': () => plain({ code: 200, data: [line(2, '', qty)] }),
      'confirmation/confirm': plain({ code: 200, data: true }),
    },
  })
  await page.settle()
  qty = 2
  await page.tap('确认', '确定')
  expect(page.text()).toContain('1 件 → 2 件')
  await page.tap('先看一看')
  expect(page.sent('confirmation/confirm')).toEqual([])
  page.close()
})

test('all waiting deliveries of the chosen organisations are confirmed together', async () => {
  settings.receiptService = 'https://receipts.test'
  const confirmKV = { type: 1, BillNos: '', CompanyIDs: '', OuIds: '', saleBillConfirmId: [], confirmCustId: '501' }
  const ous = [3, 4].map((ouId) => ({ ouId, ouFullName: `${ouId} 公司` }))
  const page = await openPage('pages/financial/receiptConfirmation/confirmDetails', {
    user: customerUser,
    storage: { confirmKV },
    replies: {
      'app/summary': plain({ code: 200, data: ous }),
      'confirmation/query': ({ fields }: Sent) =>
        plain({
          code: 200,
          data: { data: (fields.ouIds as number[]).map((id) => ({ billCode: `XC${id}`, saleBillConfirmId: id })) },
        }),
      'query/detail': ({ fields }: Sent) =>
        plain({ code: 200, data: (fields.saleBillConfirmId as number[]).map((id) => line(id)) }),
      'confirmation/confirm': plain({ code: 200, data: true }),
    },
  })
  await page.settle()
  expect(page.text()).toMatch(/XC3.*XC4/)
  await page.tap('往来单位', '3 公司')
  await page.tap('确认', '确定')
  expect(page.sent('confirmation/confirm')).toMatchObject([{ saleBillConfirmId: [4] }])
  page.close()
})

test('after binding a customer, the page returns to the customer’s deliveries', async () => {
  settings.receiptService = settings.chainGateway = 'https://receipts.test'
  let userCustomerDtos: object[] = []
  const page = await openPage('pages/financial/receiptConfirmation/receiptConfirmation', {
    replies: {
      'find/userContacts': () => plain({ code: 200, data: { userCustomerDtos } }),
      'app/summary': plain({
        code: 200,
        data: [{ ouId: 3, companyName: 'HZ', ouFullName: '杭州分公司', totalNum: 2 }],
      }),
      'api/func-tag': plain([]),
    },
  })
  await page.settle()
  expect(page.text()).toContain('暂未绑定任何客户')
  userCustomerDtos = [{ customerId: 501, contactCode: 'A', contactName: '甲', status: 1 }]
  await page.tap('去绑定')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('杭州分公司 待确认单据数: 2')
  // The chain's home page offers the same customers, always from the real installation.
  expect(page.requests.filter(({ url }) => url.pathname.startsWith('/uat'))).toEqual([])
  page.close()
})

test('this year’s deliveries include those that have come since the year was chosen', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 9) })
  settings.receiptService = 'https://receipts.test'
  const page = await openPage('pages/financial/receiptConfirmation/detail', {
    user: customerUser,
    storage: { receiptConfirmationKV: { ouId: 3, confirmCustId: '501' } },
    replies: {
      'earliest/month': plain({ code: 200, data: null }),
      'confirmation/query': plain({ code: 200, data: { data: [] } }),
    },
  })
  await page.settle()
  await page.tap('2027年 01月', '年', '确定')
  vi.setSystemTime(new Date(2027, 0, 20, 10, 30))
  await page.tap('已确认')
  vi.useRealTimers()
  expect(page.sent('confirmation/query').map(({ endDate }) => endDate)).toEqual([
    '2027-01-31 15:59:59',
    '2027-01-20 09:00:00',
    '2027-01-20 10:30:00',
  ])
  page.close()
})
