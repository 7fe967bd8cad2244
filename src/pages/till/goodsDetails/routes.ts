import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/chooseDetails', {
  'chooseDetailsRouter/chooseDetailsRouter': { load: () => import('./ChooseDetailsPage.vue') },
})
