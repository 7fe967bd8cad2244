import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/customData', {
  customDataList: {
    load: () => import('./CustomerList.vue'),
    moduleCode: 'APP-CustomData',
    style: { navigationBarTitleText: ['customerTitle', '客户'] },
  },
  customDataDetail: {
    load: () => import('./CustomerPage.vue'),
    style: { navigationBarTitleText: ['customerTitle', '客户'] },
  },
})
