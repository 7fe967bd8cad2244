import { definePages } from '@/platform'

export default definePages('pages/smartMachine', {
  smartMachineHome: {
    load: () => import('./SmartMachineHome.vue'),
    tab: { index: 5, text: '房务', languageKey: 'roomService', icon: 'bell', ownBar: true },
    style: { navigationBarTitleText: ['roomService', '房务'] },
  },
})
