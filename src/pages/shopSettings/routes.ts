import { definePages } from '@/platform'

export default definePages('pages/OperatingParameter', {
  OperatingParameter: {
    load: () => import('./ParametersPage.vue'),
    moduleCode: 'quickSettings',
    style: { navigationBarTitleText: ['quickSettings', '运营参数'] },
  },
  'component/CommonComponent/CommonComponent': {
    load: () => import('./shops/ShopsPage.vue'),
    style: { navigationBarTitleText: ['shopParameters', '店铺参数'] },
  },
  'component/CommonComponent/NewCommonComponent': {
    load: () => import('./shops/PickUpPage.vue'),
    style: { navigationBarTitleText: ['pickUpInOtherShops', '跨店提货'] },
  },
})
