import { definePages } from '@/platform'

export default definePages('pages/smartMachine/messageCenter', {
  msgCenterList: { load: () => import('./NoticesPage.vue'), style: { navigationBarTitleText: '消息中心' } },
  msgCenterDetail: { load: () => import('./NoticePage.vue'), style: { navigationBarTitleText: '消息中心详情' } },
})
