import { definePages } from '@/platform'

const style = { navigationBarTitleText: '活动广场' }
export default definePages('pages/financial/eventsPlaza', {
  eventsPlaza: { load: () => import('./EventList.vue'), moduleCode: 'eventsPlaza', style },
  eventsPlazaDetail: { load: () => import('./EventPage.vue'), style },
})
