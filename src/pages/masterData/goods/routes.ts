import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsData', {
  goodsDataList: {
    load: () => import('./GoodsList.vue'),
    moduleCode: 'APP-GoodsData',
    style: { navigationBarTitleText: ['goods', '商品'] },
  },
  goodsDataDetail: { load: () => import('./GoodsPage.vue'), style: { navigationBarTitleText: ['goods', '商品'] } },
  specList: { load: () => import('./SpecList.vue'), style: { navigationBarTitleText: ['colour', '颜色'] } },
  picList: { load: () => import('./PicList.vue'), style: { navigationBarTitleText: '图片' } },
  picShow: { load: () => import('./PicShow.vue') },
  barcodeList: { load: () => import('./BarcodeList.vue'), style: { navigationBarTitleText: '条码' } },
})
