import { areaFilter, ouFilter, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'

interface Query extends MasterQuery {
  searchKey: string
  ouIds: number[]
  opAreaId?: number[]
  opAreaIdsName?: string
  shopWorkPropertyid?: number[]
  shopWorkPropertyIdNames?: string
  routeName: string
}

interface ListedShop {
  id: number
  ouId: number
  shopCode: string
  shopName: string
  status: number
  statusTValue: string
  /** 2 for a shop that is open. */
  operatingStatus: number
  operatingStatusTValue: string
  opAreaName?: string
  shopWorkPropertyidTValue?: string
}

export const shops: MasterListKind<Query, ListedShop> = {
  manager: 'ShopManagement',
  method: 'GetAllShops',
  routeName: 'shop',
  record: 'pages/BasicData/BasicMoudle/ShopData/shopDataDetail',
  nameField: 'shopName',
  searchField: 'searchKey',
  sureDelete: ['sureDeleteShop', '确定是否删除该店铺资料'],
  query: ({ ouId, ouName }) => ({ ouIds: [ouId], ouName, searchKey: '', sorting: '', routeName: 'shop' }),
  filters: [
    ouFilter<Query>('ouIds', { opAreaId: [], opAreaIdsName: '' }),
    areaFilter<Query>('ouIds'),
    treeFilter<Query>({
      key: 'workPropertyId',
      label: ['operationXZ', '经营性质'],
      title: ['operationXZ', '经营性质'],
      ids: 'shopWorkPropertyid',
      names: 'shopWorkPropertyIdNames',
      tree: () => trees.items('ShopWorkProperty', 'name'),
    }),
  ],
}
