import { definePages } from '@/platform'

export default definePages('pages/h5Entry', {
  h5Entry: { load: () => import('./H5EntryPage.vue') },
})
