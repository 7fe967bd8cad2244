/*
 * Declares the 智能传款 page, its component imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/intelligentMapping', {
  intelligentMapping: { load: () => import('./MappingPage.vue'), style: { navigationBarTitleText: '智能传款' } },
})
