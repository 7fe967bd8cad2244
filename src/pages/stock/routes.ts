import { definePages } from '@/platform'

/** The store-affairs sub-app itself: its menus and the plain pages around them. Each bill has routes of its own. */
export default definePages('pages/inv', {
  'index/index': {
    load: () => import('./home/StoreAffairsPage.vue'),
    style: { navigationBarTitleText: ['storeAffairs', '店务'] },
  },
  'allFunctions/allFunctions': {
    load: () => import('./allFunctions/AllFunctionsPage.vue'),
    style: { navigationBarTitleText: ['allFunctions', '全部功能'] },
  },
  'editCommonFunctions/editCommonFunctions': {
    load: () => import('./editCommonFunctions/EditCommonFunctionsPage.vue'),
    style: { navigationBarTitleText: ['editCommonFunctions', '编辑常用功能'] },
  },
  'statistics/statistics': {
    load: () => import('./statistics/StatisticsPage.vue'),
    style: { navigationBarTitleText: ['statistics', '统计'] },
  },
  'toDoList/toDoList': {
    load: () => import('./toDoList/ToDoListPage.vue'),
    style: { navigationBarTitleText: ['toDoList', '待办事项'] },
  },
  'person/person': { load: () => import('./my/MyPage.vue'), style: { navigationBarTitleText: ['my', '我的'] } },
  'setting/setting': {
    load: () => import('./settings/SettingPage.vue'),
    style: { navigationBarTitleText: ['settings', '设置'] },
  },
  'feedback/feedback': {
    load: () => import('./feedback/FeedbackPage.vue'),
    style: { navigationBarTitleText: ['feedback', '反馈'] },
  },
  'about/about': {
    load: () => import('./about/AboutPage.vue'),
    style: { navigationBarTitleText: ['AboutApp', '关于'] },
  },
  'WebViewPage/WebViewPage': { load: () => import('./webPage/WebViewPage.vue') },
})
