import { definePages } from '@/platform'

export default definePages('pages/inv/rearCompartmentSettings', {
  rearCompartmentSettingsList: {
    load: () => import('./SettingsPage.vue'),
    style: { navigationBarTitleText: ['deviceUse', '前后仓设置'] },
    moduleCode: 'rearCompartmentSettingsForShopTools',
  },
  typeSet: { load: () => import('./TypePage.vue'), style: { navigationBarTitleText: ['deviceKind', '类型'] } },
})
