/*
 * Registers the pages for pre-opening stores: a list behind a module code and one form page for
 * adding, editing and, read-only, reviewing.
 */
import { definePages } from '@/platform'

const page = { load: () => import('./StorePage.vue'), style: { navigationBarTitleText: '新增预开设店铺' } }

export default definePages('pages/BasicData/BasicMoudle/goodsData/preOpeningStore', {
  index: {
    load: () => import('./StoreList.vue'),
    style: { navigationBarTitleText: '预开设店铺' },
    moduleCode: 'PreOpeningShop',
  },
  addStore: page,
  editStore: page,
  reviewStore: { ...page, props: { readOnly: true }, style: { navigationBarTitleText: '预开设店铺' } },
})
