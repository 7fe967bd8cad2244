import { definePages } from '@/platform'

export default definePages('pages/smartMachine', {
  deliveryTask: { load: () => import('./TasksPage.vue'), style: { navigationBarTitleText: ['Distribution1', '配送'] } },
  addTask: { load: () => import('./AddTaskPage.vue'), style: { navigationBarTitleText: '新建任务' } },
  deliveryDetail: { load: () => import('./OrderPage.vue'), style: { navigationBarTitleText: '订单详情' } },
  abnormalEquipmentDetail: { load: () => import('./ExceptionPage.vue'), style: { navigationBarTitleText: '设备异常' } },
})
