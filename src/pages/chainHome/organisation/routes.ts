import { definePages } from '@/platform'

const load = () => import('./OuPage.vue')

/** The salesman's page and the province manager's: one organisation at a time. */
export default definePages('pages/kivoHome/pages', {
  salesMan: {
    load,
    props: { kind: 'salesman' },
    style: { navigationBarTitleText: ['salespersonsDashboard', '业务员看板'] },
    moduleCode: 'salesMan',
  },
  salesManProvinceManager: {
    load,
    props: { kind: 'province' },
    style: { navigationBarTitleText: ['provinceManagersDashboard', '省区经理看板'] },
    moduleCode: 'salesManProvinceManager',
  },
})
