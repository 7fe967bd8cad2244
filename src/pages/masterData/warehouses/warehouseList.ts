import { areaFilter, ouFilter, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'

interface Query extends MasterQuery {
  searchKey: string
  ouIdArray: number[]
  opAreaId?: number[]
  opAreaIdsName?: string
  workPropertyId?: number
  workPropertyIdNames?: string
  routeName: string
}

export interface ListedWarehouse {
  id: number
  ouId: number
  stockCode: string
  stockName: string
  status: number
  statusTValue: string
  opAreaId_AreaName?: string
  workPropertyIdTValue?: string
}

export const warehouses: MasterListKind<Query, ListedWarehouse> = {
  manager: 'StockManagement',
  method: 'GetRepositoryList',
  routeName: 'repository',
  record: 'pages/BasicData/BasicMoudle/StoreData/storeDataDetail',
  nameField: 'stockName',
  searchField: 'searchKey',
  sureDelete: ['sureDeleteWarehouse', '确定是否删除该仓库资料'],
  query: ({ ouId, ouName }) => ({ searchKey: '', ouIdArray: [ouId], ouName, sorting: '', routeName: 'repository' }),
  filters: [
    ouFilter<Query>('ouIdArray', { opAreaId: [], opAreaIdsName: '' }),
    areaFilter<Query>('ouIdArray'),
    treeFilter<Query>({
      key: 'workPropertyId',
      label: ['operationXZ', '经营性质'],
      title: ['operationXZ', '经营性质'],
      ids: 'workPropertyId',
      names: 'workPropertyIdNames',
      isSingle: true,
      tree: () => trees.items('ShopWorkProperty', 'name'),
    }),
  ],
}
