/*
 * Maps the module name of a home to its dashboard, with props that tell apart the homes sharing a
 * component. The components are async, so their code is fetched when one is first rendered.
 */
import { defineAsyncComponent, type Component } from 'vue'

/**
 * Made once and shared by several entries, which then differ by `kind` and not by component.
 */
const role = defineAsyncComponent(() => import('@/dashboards/role/RoleDashboard.vue'))
const store = defineAsyncComponent(() => import('@/dashboards/store/StoreDashboard.vue'))

/** Which dashboard a home shows, by its module. Those with `isFresh` load anew whenever the home is seen again. */
export const dashboards: Record<string, { component: Component; props?: object; isFresh?: boolean }> = {
  'appFirstScreen.templeteOne': { component: defineAsyncComponent(() => import('@/dashboards/ou/OuDashboard.vue')), props: { kind: 'group' }, isFresh: true },
  'appFirstScreen.groupSaleMan': { component: role, props: { kind: 'group' }, isFresh: true },
  'appFirstScreen.provinceManager': { component: role, props: { kind: 'region' }, isFresh: true },
  'appFirstScreen.salesMan': { component: role, props: { kind: 'salesperson' }, isFresh: true },
  'appFirstScreen.shopEmployee': { component: store, props: { kind: 'employee' } },
  'appFirstScreen.storeManager': { component: store, props: { kind: 'manager' } },
}
