import { definePages } from '@/platform'

export default definePages('pages/printSetting', {
  printSetting: {
    load: () => import('@/print/PrintSettings.vue'),
    style: { navigationBarTitleText: '打印设置' },
  },
})
