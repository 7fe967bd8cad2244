import { definePages } from '@/platform'

export default definePages('pages/inv/receiveAndInspect', {
  receiveAndInspect: {
    load: () => import('./ReceivePage.vue'),
    style: { navigationBarTitleText: ['receiveAndInspect', '收货验收'] },
    moduleCode: 'receiveAndInspectForShopTools',
  },
})
