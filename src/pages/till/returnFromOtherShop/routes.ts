import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/remoteReturn', {
  remoteReturnOrder: { load: () => import('./RemoteReturnsPage.vue'), style: { navigationBarTitleText: '异地退货' } },
})
