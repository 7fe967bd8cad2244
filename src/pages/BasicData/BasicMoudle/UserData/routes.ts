import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/UserData', {
  userDataList: {
    load: () => import('./UserList.vue'),
    moduleCode: 'APP-UserData',
    style: { navigationBarTitleText: '用户资料' },
  },
  userDataDetail: { load: () => import('./UserPage.vue'), style: { navigationBarTitleText: '用户资料' } },
})
