import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsCategory', {
  goodsCategory: {
    load: () => import('./CategoryTree.vue'),
    style: { navigationBarTitleText: ['categoryTitle', '类目'] },
  },
  categorysItem: {
    load: () => import('./CategoryItems.vue'),
    style: { navigationBarTitleText: ['categoryTitle', '类目'] },
  },
})
