import { definePages } from '@/platform'

export default definePages('pages/inv/storageLocationBinding', {
  storageLocationBinding: {
    load: () => import('./LocationPage.vue'),
    style: { navigationBarTitleText: ['storageLocationBinding', '储位绑定'] },
    moduleCode: 'storageLocationBindingForShopTools',
  },
})
