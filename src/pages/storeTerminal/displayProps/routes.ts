import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/stPropApplicationForm', {
  stPropApplicationFormList: {
    load: () => import('./PropList.vue'),
    style: { navigationBarTitleText: ['stPropApplicationForm', '日常陈列道具申请单'] },
    moduleCode: 'stPropApplicationForm',
    bill: {
      name: ['stPropApplicationForm', '日常陈列道具申请单'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/stPropApplicationForm/stPropApplicationFormDetail',
    },
  },
  stPropApplicationFormDetail: { load: () => import('./PropPage.vue') },
})
