import { areaFilter, ouFilter, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'

interface Query extends MasterQuery {
  ouIds: number[]
  filter: string
  opAreaId: number[]
  opAreaIdsName?: string
  contactClassIds: number[]
  contactClassIdsName?: string
  [field: string]: unknown
}

export interface ListedSupplier {
  id: number
  ouId: number
  contactCode: string
  contactName: string
  status: number
  statusTValue: string
  contactWorkPropertyIdTValue?: string
  opAreaId_AreaName?: string
}

export const suppliers: MasterListKind<Query, ListedSupplier> = {
  manager: 'ContactSupplierManagement',
  method: 'GetAllSupplier',
  routeName: 'supplier',
  record: 'pages/BasicData/BasicMoudle/supplierData/supplierDataDetail',
  nameField: 'contactName',
  searchField: 'filter',
  sureDelete: ['sureDeleteSupplier', '确定是否删除该供应商资料'],
  query: ({ ouId, ouName }) => ({
    contactClassIds: [],
    ouIds: [ouId],
    ouName,
    adAreaIds: [],
    opAreaId: [],
    contactCode: '',
    contactName: '',
    contactWorkPropertyId: [],
    filter: '',
    status: '',
    adAreaIdName: '',
    opAreaIdName: '',
    contactWorkPropertyIdName: '',
    sorting: '',
    routeName: 'supplier',
  }),
  filters: [
    ouFilter<Query>('ouIds', { opAreaId: [], opAreaIdsName: '' }),
    areaFilter<Query>('ouIds'),
    treeFilter<Query>({
      key: 'contactClassIds',
      label: ['supplierClass', '供应商分类'],
      title: ['supplierClass', '供应商分类'],
      ids: 'contactClassIds',
      names: 'contactClassIdsName',
      tree: trees.classes,
    }),
  ],
}
