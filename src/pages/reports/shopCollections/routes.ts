import { definePages } from '@/platform'

export default definePages('pages/Report/storeCollectionAnalysis', {
  index: {
    load: () => import('./CollectionPage.vue'),
    style: { navigationBarTitleText: ['collectionAnalysis', '店铺收款分析'] },
    moduleCode: 'storeCollectionAnalysis',
  },
})
