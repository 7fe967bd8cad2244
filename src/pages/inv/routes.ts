import { definePages } from '@/platform'

/** The store-affairs sub-app itself: its menus and the plain pages around them. Each bill has routes of its own. */
export default definePages('pages/inv', {
  'index/index': { load: () => import('./index/StoreAffairsPage.vue'), style: { navigationBarTitleText: '店务' } },
  'allFunctions/allFunctions': {
    load: () => import('./allFunctions/AllFunctionsPage.vue'),
    style: { navigationBarTitleText: '全部功能' },
  },
  'editCommonFunctions/editCommonFunctions': {
    load: () => import('./editCommonFunctions/EditCommonFunctionsPage.vue'),
    style: { navigationBarTitleText: '编辑常用功能' },
  },
  'statistics/statistics': {
    load: () => import('./statistics/StatisticsPage.vue'),
    style: { navigationBarTitleText: '统计' },
  },
  'toDoList/toDoList': {
    load: () => import('./toDoList/ToDoListPage.vue'),
    style: { navigationBarTitleText: '待办事项' },
  },
  'person/person': { load: () => import('./person/MyPage.vue'), style: { navigationBarTitleText: '我的' } },
  'setting/setting': { load: () => import('./setting/SettingPage.vue'), style: { navigationBarTitleText: '设置' } },
  'about/about': { load: () => import('./about/AboutPage.vue'), style: { navigationBarTitleText: '关于' } },
  'WebViewPage/WebViewPage': { load: () => import('./WebViewPage/WebViewPage.vue') },
})
