import { areaFilter, treeFilter, trees } from '@/masterData'
import type { Text, Translate } from '@/api'
import type { ListKind, PickFilter } from '@/lists'
import { toast } from '@/platform'
import type { Scope } from '@/store'
import type { Application } from './application'

/** The query of the four lists of applications. */
export interface ApplicationQuery {
  billCode: string
  ouIds: number[]
  ouName: string
  opAreaIds: number[]
  opAreaIdsName: string
  status: number[]
}
export const applicationQuery = ({ ouId, ouName }: Scope): ApplicationQuery => ({
  billCode: '',
  ouIds: [ouId],
  ouName,
  opAreaIds: [],
  opAreaIdsName: '',
  status: [0],
})

const states: Record<string, { text: Text; status: number[] }> = {
  open: { text: ['soditNot', '未送审'], status: [0] },
  sent: { text: ['sodit', '已送审'], status: [1] },
  returned: { text: ['Rejected', '已驳回'], status: [3] },
  effective: { text: ['alreadyTakeEffect', '已生效'], status: [4] },
  all: { text: ['all', '全部'], status: [] },
}
export const applicationTabs = <Q extends ApplicationQuery>(...names: (keyof typeof states)[]) =>
  names.map((name) => ({ text: states[name].text, fields: { status: states[name].status } as Partial<Q> }))

/** Choosing another organisation clears the area, and the fields in `clears`. */
export const applicantFilter = <Q extends ApplicationQuery>(clears: object = {}): PickFilter<Q> => ({
  ...treeFilter<Q>({
    key: 'outOu',
    label: ['Ou', '组织'],
    title: ['SelectOu', '选组织'],
    ids: 'ouIds',
    names: 'ouName',
    tree: () => trees.organisations({ ouType: 2 }),
    clears: { opAreaIds: [], opAreaIdsName: '', ...clears } as unknown as Partial<Q>,
  }),
  isLocked: ({ scope }) => scope.isStore || scope.isCustomer,
})
export const regionFilter = <Q extends ApplicationQuery>(RouteName = 'cancellingApplyPage'): PickFilter<Q> => {
  const filter = areaFilter<Q & { opAreaId?: number[] }>('ouIds')
  return {
    ...(filter as unknown as PickFilter<Q>),
    ids: 'opAreaIds',
    names: 'opAreaIdsName',
    async request(query, context) {
      const asked = await filter.request(query as Q & { opAreaId?: number[] }, context)
      return asked && { ...asked, params: { ...asked.params, RouteName } }
    },
    take: (rows) =>
      ({
        opAreaIds: rows.map((row) => Number(row.key)),
        opAreaIdsName: rows.map((row) => row.name).join(','),
      }) as Partial<Q>,
  }
}

/**
 * Shops and customers are offered by organisation and area. If one of these is missing, the user is asked to choose it
 * first.
 */
export function hasPlace({ ouIds, opAreaIds }: Partial<ApplicationQuery>, t: Translate) {
  if (!ouIds?.length) toast(t('checkOus', '请先选择业务组织'))
  else if (!opAreaIds?.length) toast(t('areaFirst', '请先选择业务地区'))
  else return true
  return false
}

/** The fields of an application that its list shows. */
export interface ListedApplication extends Application {
  createdTime: string
  shopName?: string
  shopCode?: string
  customerName?: string
  customerCode?: string
  shopAddress?: string
  planCloseShopDate?: string
}
export type ApplicationList<Q extends ApplicationQuery> = ListKind<Q, ListedApplication>
