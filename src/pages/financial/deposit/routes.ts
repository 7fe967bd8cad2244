import { definePages } from '@/platform'

const titled = (navigationBarTitleText: string) => ({ navigationBarTitleText })
export default definePages('pages/financial/advanceBalance', {
  index: { load: () => import('./DepositPage.vue'), style: titled('预存款余额') },
  topup: { load: () => import('./TopupPage.vue'), style: titled('预存款充值') },
  topupresult: { load: () => import('./PaidPage.vue'), style: titled('确认支付') },
  rechargeRecord: { load: () => import('./RechargeList.vue'), style: titled('充值记录') },
})
