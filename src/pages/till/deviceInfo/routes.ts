import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/deviceInfoLog', {
  deviceInfoLog: { load: () => import('./DeviceInfoPage.vue'), style: { navigationBarTitleText: '设备信息日志' } },
})
