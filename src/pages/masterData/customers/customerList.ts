import { areaFilter, ouFilter, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'

interface Query extends MasterQuery {
  ouIds: number[]
  filter: string
  opAreaId: number[]
  opAreaIdsName: string
  contactClassIds: number[]
  contactClassIdsName: string
  [field: string]: unknown
}

interface ListedCustomer {
  id: number
  ouId: number
  contactCode: string
  contactName: string
  status: number
  statusTValue: string
  contactWorkPropertyIdTValue?: string
  opAreaId_AreaName?: string
}

export const customers: MasterListKind<Query, ListedCustomer> = {
  manager: 'ContactCustomerManagement',
  method: 'GetAllCustomer',
  routeName: 'customer',
  record: 'pages/BasicData/BasicMoudle/customData/customDataDetail',
  nameField: 'contactName',
  searchField: 'filter',
  sureDelete: ['sureDeleteCustomer', '确定是否删除该客户资料'],
  query: ({ ouId, ouName }) => ({
    ouIds: [ouId],
    ouName,
    filter: '',
    sorting: '',
    routeName: 'customer',
    opAreaId: [],
    opAreaIdsName: '',
    contactCode: '',
    contactName: '',
    contactClassIds: [],
    contactClassIdsName: '',
    contactWorkPropertyId: [],
    adAreaIds: [],
  }),
  filters: [
    ouFilter<Query>('ouIds', { opAreaId: [], opAreaIdsName: '' }),
    areaFilter<Query>('ouIds'),
    treeFilter<Query>({
      key: 'contactClassIds',
      label: ['customerClass', '客户分类'],
      title: ['customerClass', '客户分类'],
      ids: 'contactClassIds',
      names: 'contactClassIdsName',
      tree: trees.classes,
    }),
  ],
}
