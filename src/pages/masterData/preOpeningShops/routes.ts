import { definePages } from '@/platform'

const page = {
  load: () => import('./StorePage.vue'),
  style: { navigationBarTitleText: ['addPreOpeningStore', '新增预开设店铺'] as const },
}

export default definePages('pages/BasicData/BasicMoudle/goodsData/preOpeningStore', {
  index: {
    load: () => import('./StoreList.vue'),
    style: { navigationBarTitleText: ['preOpeningStore', '预开设店铺'] },
    moduleCode: 'PreOpeningShop',
  },
  addStore: page,
  editStore: page,
  reviewStore: {
    ...page,
    props: { readOnly: true },
    style: { navigationBarTitleText: ['preOpeningStore', '预开设店铺'] },
  },
})
