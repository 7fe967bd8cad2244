import { serviceUrl, type Text } from '@/api'
import type { PickFilter } from '@/lists'
import { idsOf, namesOf, type SelectRow } from '@/select'
import { kept, useScope } from '@/store'
import { asker } from './asker'

/** The part of a question that says whose sales are meant: ids with their names, which are joined by ",". */
export interface PlaceQuery {
  ouIds: number[]
  ouName: string
  shopIds: number[]
  shopName: string
  opAreaIds: number[]
  opAreaName: string
}

/** Where a list begins: with the user's shop, or his organisation. Who looks after several companies chooses himself. */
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
/** Those that are chosen, as the select page ticks them. */
export const tickedShops = ({ shopIds, shopName }: Pick<PlaceQuery, 'shopIds' | 'shopName'>): SelectRow[] => {
  const known = shopName.split(',')
  return shopIds.map((id, index) => ({ id, shopName: known[index] }))
}

interface Asking {
  /** By which the back end knows the report, and its rights. */
  routeName: string
  /** Where areas go by another name. */
  areaRoute?: string
  /** What else the list of shops is asked. */
  shops?: (query: PlaceQuery) => object
  /** Another area means other shops. */
  areaEndsShops?: boolean
  /** Another organisation means other areas. */
  ouEndsAreas?: boolean
}

/** The filters of a list for organisations, shops and business areas. Nobody chooses what isn't his. */
export function placeFilters<Q extends PlaceQuery>({
  routeName,
  areaRoute = routeName,
  shops,
  areaEndsShops,
  ouEndsAreas,
}: Asking): PickFilter<Q>[] {
  const missing = ({ ouIds }: Q) => (ouIds.length ? undefined : organisation)
  const noShops = { shopIds: [], shopName: '' }
  const tree = { multiple: true, value: 'id' }
  return [
    {
      kind: 'pick',
      key: 'outOu',
      label: organisation,
      names: 'ouName',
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
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      missing,
      request: (query, { t }) => ({
        key: 'shopId',
        title: t('chooseStore', '选店铺'),
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        multiple: true,
        ticked: tickedShops(query),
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
      names: 'opAreaName',
      missing,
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
