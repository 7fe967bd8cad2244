import { definePages } from '@/platform'

const load = () => import('./CriteriaPage.vue')
const style = { navigationBarTitleText: '查询条件' }

/** The criteria page, shared by all reports that pass it their criteria. */
export default definePages('pages/Report', {
  'storeQueryCriteria/index': {
    load,
    style,
    props: { backUrl: '/pages/Report/storeCollectionAnalysis/index', list: { routeName: '' }, withTime: true },
  },
  'queryCondition/index': { load, style, props: { list: { routeName: '' }, onlyLeaves: true } },
  'queryCondition/salesManIndex': { load, style, props: { list: { fromWarehouse: 'tenantsWarehouse' } } },
  /** Chooses one record from a list that loads twenty rows at a time. */
  'select/select': { load: () => import('@/select/SelectPage.vue'), props: { settings: { pageSize: 20 } } },
})
