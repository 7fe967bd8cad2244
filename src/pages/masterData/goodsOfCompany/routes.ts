import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsData/ouGoods', {
  index: {
    load: () => import('./ApplicationList.vue'),
    style: { navigationBarTitleText: ['goodsOfCompany', '组织商品管理'] },
    moduleCode: 'goodsProductApprove',
  },
  selectCategory: {
    load: () => import('./KindPage.vue'),
    style: { navigationBarTitleText: ['chooseGoodsKind', '选择商品分类'] },
  },
  add: {
    load: () => import('./FormPage.vue'),
    style: { navigationBarTitleText: ['addGoodsOfCompany', '组织商品管理-新增'] },
  },
  scan: {
    load: () => import('./ScanPage.vue'),
    style: { navigationBarTitleText: ['scanGoodsOfCompany', '组织商品管理-扫码'] },
  },
  filtrateSelect: { load: () => import('@/select/SelectPage.vue'), props: { settings: { pageSize: 25 } } },
})
