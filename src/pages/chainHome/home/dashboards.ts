import { defineAsyncComponent, type Component } from 'vue'

const role = defineAsyncComponent(() => import('@/dashboards/RoleDashboard.vue'))
const store = defineAsyncComponent(() => import('@/dashboards/StoreDashboard.vue'))

/** The dashboard of each home page, by its module. It loads again whenever the home page is shown. */
export const dashboards: Record<string, { component: Component; props?: object }> = {
  'appFirstScreen.templeteOne': {
    component: defineAsyncComponent(() => import('@/dashboards/OuDashboard.vue')),
    props: { kind: 'group' },
  },
  'appFirstScreen.groupSaleMan': { component: role, props: { kind: 'group' } },
  'appFirstScreen.provinceManager': { component: role, props: { kind: 'region' } },
  'appFirstScreen.salesMan': { component: role, props: { kind: 'salesperson' } },
  'appFirstScreen.shopEmployee': { component: store, props: { kind: 'employee' } },
  'appFirstScreen.storeManager': { component: store, props: { kind: 'manager' } },
}
