import { definePages } from '@/platform'

export default definePages('pages/inv/pickUpOrder', {
  pickUpOrder: {
    load: () => import('./PackingPage.vue'),
    style: { navigationBarTitleText: ['packing', '拣货装箱'] },
    moduleCode: 'pickUpOrderForShopTools',
  },
})
