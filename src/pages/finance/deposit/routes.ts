import { definePages } from '@/platform'

const titled = (...navigationBarTitleText: [key: string, text: string]) => ({ navigationBarTitleText })
export default definePages('pages/financial/advanceBalance', {
  index: { load: () => import('./DepositPage.vue'), style: titled('depositBalance', '预存款余额') },
  topup: { load: () => import('./TopupPage.vue'), style: titled('depositTopUp', '预存款充值') },
  topupresult: { load: () => import('./PaidPage.vue'), style: titled('confirmPayment', '确认支付') },
  rechargeRecord: { load: () => import('./RechargeList.vue'), style: titled('depositRecords', '充值记录') },
})
