import { definePages } from '@/platform'

export default definePages('pages/Buyer/blueTooth', {
  blueTooth: { load: () => import('./BluetoothPage.vue'), style: { navigationBarTitleText: '蓝牙设置' } },
})
