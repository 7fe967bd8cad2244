import { serviceUrl, type Translate } from '@/api'
import { toast } from '@/platform'
import type { TreeSelectRequest } from '@/select'

/** The request of a tree page; its opener adds key, title and whether several may be chosen. */
export type Tree = Omit<TreeSelectRequest, 'key' | 'title' | 'multiple'>

const tree = (
  path: string,
  [label, value, childrenKey]: [string, string, string],
  queryKey: string,
  params: object,
  type: 'get' | 'post' = 'get',
): Tree => ({
  url: serviceUrl('basicPort', path),
  type,
  label,
  value,
  childrenKey,
  queryKey,
  params: { ...params },
})

/** The trees from which master data choose: where records belong, and of what kind they are. */
export const trees = {
  organisations: (params: object = { Status: 1 }) =>
    tree('OuManagement/GetTreeWithOuType', ['ouName', 'id', 'children'], 'ouName', params),
  departments: (ouId: number) => tree('DeptManagement/GetTree', ['name', 'id', 'children'], 'name', { OuId: ouId }),
  /** Goods belong to categories of the lowest level. */
  categories: () => ({
    ...tree('CategoryManagement/GetCategoryTree', ['categoryName', 'id', 'childNodes'], 'categoryName', {}),
    onlyLeaves: true,
  }),
  classes: () =>
    tree('ContactCustomerClassManagement/GetTreeList', ['className', 'id', 'childNodes'], 'className', {
      Url: 'customer',
    }),
  paymentTerms: () =>
    tree('PaymentTermManagement/GetAll', ['termName', 'id', 'childNodes'], 'termName', {
      Status: 1,
      SkipCount: 0,
      MaxResultCount: 999_999,
      SearchKey: '',
    }),
  carriers: (ouId: number) =>
    tree('ContactSupplierManagement/GetSupplier', ['contactName', 'id', 'children'], 'name', {
      ContactWorkPropertyId: 1,
      ouId,
      Status: 1,
    }),
  items: (dictName: string, queryKey = 'SearchKey') =>
    tree('DataDictionary/GetDictItem', ['itemName', 'itemValue', 'children'], queryKey, { dictName }),
}

/** Business areas belong to organisations, so these come first. */
export function areasOf(ouIds: number[], t: Translate) {
  if (!ouIds.length) return void toast(t('selectOuTips001', '请先选择业务组织'))
  return tree(
    'OpAreaManagement/GetTreeByOuId',
    ['areaName', 'id', 'childItems'],
    'SearchKey',
    { ouIds, RouteName: 'repository', status: 1 },
    'post',
  )
}
