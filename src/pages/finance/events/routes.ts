import { definePages } from '@/platform'

const style = { navigationBarTitleText: ['eventsPlaza', '活动广场'] as const }
export default definePages('pages/financial/eventsPlaza', {
  eventsPlaza: { load: () => import('./EventList.vue'), moduleCode: 'eventsPlaza', style },
  eventsPlazaDetail: { load: () => import('./EventPage.vue'), style },
})
