import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/login', {
  login: {
    load: () => import('./TillSignInPage.vue'),
    style: { navigationBarTitleText: 'POS收银' },
    moduleCode: 'MPOS',
  },
})
