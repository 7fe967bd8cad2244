import { serviceUrl, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import { idsOf, namesOf } from '@/select'
import { kept, useScope } from '@/store'
import { asker } from './asker'

/** The part of a question that says whose sales are meant: ids, and their names joined by ",". */
export interface PlaceQuery {
  ouIds: number[]
  ouName: string
  shopIds: number[]
  shopName: string
  opAreaIds: number[]
  opAreaName: string
}

/** The place that a list begins with: the user's shop or organisation. Users who look after several companies choose one themselves. */
export function ownPlace(): PlaceQuery {
  const { ouId, ouName, isStore, isCustomer, shop } = useScope()
  const hasOne = isStore || isCustomer || kept.USER_INFO.get()?.versionType !== 1
  return {
    ouIds: hasOne ? [ouId] : [],
    ouName: hasOne ? ouName : '',
    shopIds: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    opAreaIds: [],
    opAreaName: '',
  }
}

const organisation: Text = ['OuName', '组织']

interface Asking {
  /** The back end's name for the report, which also decides the rights. */
  routeName: string
  /** Another name for the filter of areas. */
  areaRoute?: string
  /** Further fields for the request of shops. */
  shops?: (query: PlaceQuery) => object
  /** Choosing another area clears the shops. */
  areaEndsShops?: boolean
  /** Choosing another organisation clears the areas. */
  ouEndsAreas?: boolean
}

/** A list's filters for organisations, shops and business areas. Only the user's own can be chosen. */
export function placeFilters<Q extends PlaceQuery>({
  routeName,
  areaRoute = routeName,
  shops,
  areaEndsShops,
  ouEndsAreas,
}: Asking): PickFilter<Q>[] {
  const needs = ({ ouIds }: Q) => (ouIds.length ? undefined : organisation)
  const noShops = { shopIds: [], shopName: '' }
  const tree = { multiple: true, value: 'id' }
  return [
    {
      kind: 'pick',
      key: 'outOu',
      label: organisation,
      ids: 'ouIds',
      names: 'ouName',
      // A user who looks after several companies may mean all of them.
      isOwnWhenEmpty: () => ownPlace().ouIds.length > 0,
      isLocked: ({ scope }) => scope.isStore || asker().isCustomer,
      request: (_query, { t }) => ({
        ...tree,
        key: 'outOu',
        title: t('Ou', '选组织'),
        label: 'ouName',
        childrenKey: 'children',
        type: 'get',
        queryKey: 'ouName',
        params: { ouType: 2 },
        url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
      }),
      take: (rows) =>
        ({
          ouIds: idsOf(rows, 'key'),
          ouName: namesOf(rows, 'name'),
          ...noShops,
          ...(ouEndsAreas && { opAreaIds: [], opAreaName: '' }),
        }) as object as Partial<Q>,
    },
    {
      kind: 'pick',
      key: 'shopId',
      label: ['shop', '店铺'],
      ids: 'shopIds',
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      needs,
      request: (query, { t }) => ({
        key: 'shopId',
        title: t('chooseStore', '选店铺'),
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        multiple: true,
        params: {
          routeName,
          ouIdList: query.ouIds,
          customerSupplierId: asker().isCustomer ? asker().customerId : 0,
          SearchKey: '',
          shopTypeid: 0,
          opAreaIds: [],
          ...shops?.(query),
        },
        url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
      }),
      take: (rows) => ({ shopIds: idsOf(rows, 'id'), shopName: namesOf(rows, 'shopName') }) as Partial<Q>,
    },
    {
      kind: 'pick',
      key: 'opAreaIds',
      label: ['BusinessArea', '业务地区'],
      ids: 'opAreaIds',
      names: 'opAreaName',
      needs,
      request: (query, { t }) => ({
        ...tree,
        key: 'opAreaIds',
        title: t('SelectBusinessRegion', '选业务地区'),
        label: 'name',
        childrenKey: 'childItems',
        type: 'post',
        queryKey: 'name',
        params: { ouIds: query.ouIds, RouteName: areaRoute },
        url: serviceUrl('basicPort', 'OpAreaManagement/GetTreeByOuId'),
      }),
      take: (rows) =>
        ({
          opAreaIds: idsOf(rows, 'key'),
          opAreaName: namesOf(rows, 'name'),
          ...(areaEndsShops && noShops),
        }) as object as Partial<Q>,
    },
  ]
}
