import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/UserData', {
  userDataList: {
    load: () => import('./UserList.vue'),
    moduleCode: 'APP-UserData',
    style: { navigationBarTitleText: ['APP-UserData', '用户资料'] },
  },
  userDataDetail: {
    load: () => import('./UserPage.vue'),
    style: { navigationBarTitleText: ['APP-UserData', '用户资料'] },
  },
})
