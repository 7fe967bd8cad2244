import { shallowRef } from 'vue'
import { serviceUrl, useTexts, type Text, type Translate } from '@/api'
import { missingShopIn, type PickFilter } from '@/lists'
import { usePicks, type SelectRequest, type SelectRow, type TreeSelectRequest } from '@/select'
import { kept, useScope } from '@/store'

/** The shop whose money a page shows, with its organisation. 0 means that none is chosen yet. */
export interface ShopPlace {
  ouId: number
  ouName: string
  shopId: number
  shopName: string
}
type Asked = Partial<SelectRequest['params']>

const organisation: Text = ['OuName', '组织']
const organisations = (t: Translate, multiple: boolean): TreeSelectRequest => ({
  key: 'outOu',
  title: t('Ou', '选组织'),
  buttonText: t('Save', '保存'),
  buttonTextAll: t('selectAll', '选择全部'),
  placeholderText: t('searchName1', '搜索名称'),
  label: 'ouName',
  value: 'id',
  childrenKey: 'children',
  type: 'get',
  queryKey: 'ouName',
  multiple,
  params: { ouType: 2 },
  url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
})
/** The customer for whom the user works, if there is one. Only this customer's shops are offered. */
export const ownCustomerId = () => (useScope().isCustomer && kept.ContactDetail.get()?.id) || 0
const shops = (t: Translate, params: Asked): SelectRequest => ({
  key: 'shopId',
  title: t('chooseStore', '选店铺'),
  leftProp: 'shopCode',
  rightProp: 'shopName',
  type: 'post',
  queryKey: 'SearchKey',
  params: { customerSupplierId: ownCustomerId(), ...params },
  url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
})
/** The request for the list of shops. */
export const shopsQuery = (routeName: string, ouId: number | '') => ({
  routeName,
  ouId,
  SearchKey: '',
  ShopTypeid: '',
  SkipCount: 0,
  MaxResultCount: 20,
})

/** The shop of a page without a list. Users who work in a shop only see that one. */
export function useShopPlace(routeName: string, initialPlace?: Partial<ShopPlace>) {
  const t = useTexts('Financial')
  const scope = useScope()
  const { ouId, ouName, isStore, isCustomer } = scope
  const shop = missingShopIn(scope) ? undefined : scope.shop
  const place = shallowRef<ShopPlace>({
    ouId,
    ouName,
    shopId: 0,
    shopName: '',
    ...(!isStore && initialPlace),
    ...(shop && { shopId: shop.id, shopName: shop.name ?? '' }),
  })
  const { pick, pickInTree } = usePicks({
    outOu([{ key, name }]) {
      // Choosing the same organisation again keeps the shop.
      if (Number(key) !== Number(place.value.ouId))
        place.value = { ouId: Number(key), ouName: String(name), shopId: 0, shopName: '' }
    },
    shopId: ([{ id, shopName }]) => (place.value = { ...place.value, shopId: Number(id), shopName: String(shopName) }),
  })
  return {
    place,
    isLocked: isStore,
    /** A customer belongs to one organisation. */
    hasOneOu: isStore || isCustomer,
    chooseOrganisation: () => pickInTree(organisations(t, false)),
    chooseShop: () => pick(shops(t, shopsQuery(routeName, place.value.ouId || ''))),
  }
}
export type UsedPlace = ReturnType<typeof useShopPlace>

/** How a list's query names its organisations and shops. */
interface PlaceFilters<Q> {
  /** The field with the organisations' names. */
  names: keyof Q
  several: boolean
  shopParams: (query: Q) => Asked
  ouField?: string
  shopField?: string
}
const valuesOf = (rows: SelectRow[], field: string) => rows.map((row) => row[field])

/** Filters for organisations and one of their shops. */
export function shopFilters<Q extends { shopName: string }>({
  names,
  several,
  shopParams,
  ouField = 'ouIds',
  shopField = 'shopIds',
}: PlaceFilters<Q>): PickFilter<Q>[] {
  const needs = (query: Q) => ((query[ouField as keyof Q] as number[]).length ? undefined : organisation)
  return [
    {
      kind: 'pick',
      key: 'outOu',
      label: organisation,
      ids: ouField as keyof Q,
      names,
      required: true,
      isLocked: ({ scope }) => scope.isStore || scope.isCustomer,
      request: (_query, { t }) => organisations(t, several),
      take: (rows) =>
        ({
          [ouField]: valuesOf(rows, 'key').map(Number),
          [names]: valuesOf(rows, 'name').join(),
          [shopField]: [],
          shopName: '',
        }) as object as Partial<Q>,
    },
    {
      kind: 'pick',
      key: 'shopId',
      label: ['shop', '店铺'],
      ids: shopField as keyof Q,
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      required: true,
      needs,
      request: (query, { t }) => shops(t, shopParams(query)),
      take: ([{ id, shopName }]) => ({ [shopField]: [Number(id)], shopName }) as object as Partial<Q>,
    },
  ]
}
/** Filters for lists with one month at a time, which may show several organisations. */
export const monthFilters = <Q extends { ouIds: number[]; ouName: string; shopName: string }>() =>
  shopFilters<Q>({
    names: 'ouName',
    several: true,
    shopParams: ({ ouIds }) => ({
      filterCloesShop: true,
      routeName: 'monthlyShopPerformanceTarget',
      ouIdList: ouIds,
      SearchKey: '',
      status: -1,
      opAreaIds: [],
      SkipCount: 0,
      MaxResultCount: 20,
    }),
  })
/** Without a shop nothing can be requested. */
export const needsShop = ({ shopIds }: { shopIds?: number[] }): Text | undefined =>
  shopIds?.length ? undefined : ['shop', '店铺']
