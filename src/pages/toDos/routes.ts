import { definePages } from '@/platform'

const list = () => import('./MessageList.vue')
const warnings = { load: list, props: { kind: 'warning' } }
const notices = { load: list, props: { kind: 'notice' } }

export default [
  ...definePages('pages/workTask', {
    'agency/agency': { load: list, props: { kind: 'toDo' } },
    'earlyWarning/earlyWarning': warnings,
    'notice/notice': notices,
    'agencyDetail/agencyDetail': {
      load: () => import('./ToDoPage.vue'),
      style: { navigationBarTitleText: ['myToDo', '我的待办'] },
    },
    'earlyWarningDetail/earlyWarningDetail': {
      load: () => import('./MessagePage.vue'),
      style: { navigationBarTitleText: ['EarlyWarningRemind', '预警提醒'] },
    },
    'noticeDetail/noticeDetail': {
      load: () => import('./MessagePage.vue'),
      style: { navigationBarTitleText: ['NewsAnnoun', '消息公告'] },
    },
  }),
  // The chain's users know the same lists by other addresses.
  ...definePages('pages/kivoHome/pages', { 'earlyWarning/earlyWarning': warnings, 'notice/notice': notices }),
]
