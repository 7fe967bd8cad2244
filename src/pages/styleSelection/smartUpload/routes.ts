import { definePages } from '@/platform'

export default definePages('pages/Buyer/intelligentMapping', {
  intelligentMapping: {
    load: () => import('./MappingPage.vue'),
    style: { navigationBarTitleText: ['smartUpload', '智能传款'] },
    bill: { name: ['smartUpload', '智能传款'] },
  },
})
