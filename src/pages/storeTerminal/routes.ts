import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal', {
  index: { load: () => import('./StoreTerminalPage.vue'), style: { navigationBarTitleText: '店铺终端' } },
})
