import { expect, test } from 'vitest'
import { noConnection, openPage, storeUser, type Replies } from '#test/openPage'
import { cardText, Changeinputmount } from './mall'
import './MallPage.vue'

test.each([
  ['12.345', 80, '12.34'],
  ['0', 80, '1'],
  ['500', 80, '80'],
  ['.5', 80, '1'],
  ['', 80, ''],
  ['7', 0.5, '1'],
  ['12.', 80, '12'],
  ['500', 80.129, '80.12'],
])('"%s" typed as the amount to withdraw, with %f available, becomes "%s"', (typed, available, left) =>
  expect(Changeinputmount(typed, available)).toBe(left),
)
test('only the last four digits of a bank card are shown', () =>
  expect(cardText({ bankName: '工商银行', bankCardNo: '6222 0212 0200 0138 888' })).toBe('工商银行 **** 8888'))

const open = (replies: Replies = {}) =>
  openPage('pages/financial/mallFenRun/mallFenRun', {
    user: storeUser,
    storage: { CurrentShop: { id: 13, name: '合伙人店' } },
    replies: {
      'ScShop/GetInfo': { partnerCode: 'HH0013', signingStatus: 2 },
      'Withdrawal/GetPartnerBackLst': [{ id: 1, bankCardNo: '6222', bankName: '工商银行', isDefault: true }],
      'Withdrawal/GetShopSignContract': { code: 0, resultInfo: { allAmount: 80 } },
      'Withdrawal/GeTWithdrawnCashAmount': { proAmount: 0, withdrawnAmount: 0 },
      'Withdrawal/GetAll': { items: [], totalCount: 0 },
      ...replies,
    },
  })

test('bank cards that failed to load are requested again by a tap', async () => {
  const cards = 'Withdrawal/GetPartnerBackLst'
  const page = await open({ [cards]: noConnection() })
  await page.settle()
  await page.tap('银行卡')
  expect(page.text()).not.toContain('没有绑定银行卡')
  page.replies[cards] = [{ id: 1, bankCardNo: '6222', bankName: '工商银行' }]
  await page.tap('银行卡', '工商银行 **** 6222')
  expect(page.sent(cards)).toHaveLength(3)
  page.close()
})

test.each([
  [2, '已签约'],
  [{ signingStatus: 2 }, '已签约'],
  [null, '未签约'],
])('a partner whose signing status is %o reads "%s"', async (now, words) => {
  const page = await open({
    'ScShop/GetInfo': { partnerCode: 'HH0013', signingStatus: 1 },
    'Withdrawal/GetShopInfoStatus': now,
  })
  await page.settle()
  expect(page.text()).toContain(words)
  page.close()
})

test('a refused withdrawal says that it failed, and why', async () => {
  const page = await open({ 'Withdrawal/WithdrawalbyPartnersNew': { withdrawalStatus: 1, message: '请先完成签约' } })
  await page.settle()
  await page.tap('全部提现', '提现', '提现')
  expect(page.text()).toMatch(/提现失败 请先完成签约/)
  page.close()
})

test('a withdrawal without a result is looked up in the log, and not requested again', async () => {
  const log: object[] = []
  const page = await open({
    'Withdrawal/GetAll': () => ({ items: log, totalCount: log.length }),
    'Withdrawal/WithdrawalbyPartnersNew': null,
  })
  await page.settle()
  const field = page.find('提现金额') as HTMLInputElement
  for (const key of '050') {
    field.value += key
    field.dispatchEvent(new Event('input'))
  }
  await page.tap('提现', '提现')
  expect(page.sent('Withdrawal/WithdrawalbyPartnersNew')).toHaveLength(1)
  expect(page.text()).toContain('上一笔提现（¥50.00）没有收到结果')
  expect(page.find('提现')).toHaveProperty('disabled', true)
  log.push({ id: 3, amount: 50, withdrawalStatus: 2, withdrawalStatusName: '处理中' })
  await page.tap('已核对')
  expect(page.text()).toContain('申请提现成功')
  page.close()
})
