/*
 * Declares the operating parameters page and, under its component path, the pages for shop
 * parameters and for pick-up across shops. The first alone carries a module code here; each
 * component is imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/OperatingParameter', {
  OperatingParameter: {
    load: () => import('./ParametersPage.vue'),
    moduleCode: 'quickSettings',
    style: { navigationBarTitleText: '运营参数' },
  },
  'component/CommonComponent/CommonComponent': {
    load: () => import('./shops/ShopsPage.vue'),
    style: { navigationBarTitleText: '店铺参数' },
  },
  'component/CommonComponent/NewCommonComponent': {
    load: () => import('./shops/PickUpPage.vue'),
    style: { navigationBarTitleText: '跨店提货' },
  },
})
