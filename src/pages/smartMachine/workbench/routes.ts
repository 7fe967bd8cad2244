import { definePages } from '@/platform'

export default definePages('pages/smartMachine', {
  smartMachine: {
    load: () => import('./WorkbenchPage.vue'),
    style: { navigationBarTitleText: ['allMachines', '智贩机'] },
  },
  machineList: { load: () => import('./MachinesPage.vue'), style: { navigationBarTitleText: '智贩机列表' } },
})
