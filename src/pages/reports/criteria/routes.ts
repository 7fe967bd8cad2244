import { definePages } from '@/platform'

const load = () => import('./CriteriaPage.vue')
const style = { navigationBarTitleText: '查询条件' }

/** The criteria of reports: one page for all that hand their criteria over. */
export default definePages('pages/Report', {
  'storeQueryCriteria/index': {
    load,
    style,
    props: { backUrl: '/pages/Report/storeCollectionAnalysis/index', list: { routeName: '' }, withTime: true },
  },
  'queryCondition/index': { load, style, props: { list: { routeName: '' }, onlyLeaves: true } },
  'queryCondition/salesManIndex': { load, style, props: { list: { fromWarehouse: 'tenantsWarehouse' } } },
  /** One record of a list, twenty rows at a time. */
  'select/select': { load: () => import('@/select/SelectPage.vue'), props: { settings: { pageSize: 20 } } },
})
