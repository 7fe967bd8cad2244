import { definePages } from '@/platform'

export default definePages('pages/smartMachine/stockRepl', {
  stockReplList: { load: () => import('./RefillsPage.vue'), style: { navigationBarTitleText: '补货' } },
  stockReplDetail: { load: () => import('./RefillPage.vue'), style: { navigationBarTitleText: '智贩机补货' } },
})
