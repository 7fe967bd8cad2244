import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/custApplicationOpen', {
  custApplicationOpenList: {
    load: () => import('./CustomerApplicationList.vue'),
    style: { navigationBarTitleText: ['customerApplication', '客户申请'] },
    moduleCode: 'customerApplication',
    bill: {
      name: ['customerApplication', '客户申请'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/custApplicationOpen/custApplicationOpenDetail',
    },
  },
  custApplicationOpenDetail: { load: () => import('./CustomerApplicationPage.vue') },
})
