import type { PickFilter } from '@/lists'
import { ouFilter, treeFilter, trees, type MasterListKind, type MasterQuery } from '@/masterData'
import { placeRequest } from './places'

interface Query extends MasterQuery {
  searchKey: string
  ouId: number[]
  employeeStatus: number | ''
  shopId?: number[]
  stockId?: number | ''
  typeId?: number[]
  /** The names of the chosen records, used only by the filters. */
  shopNames?: string
  stockNames?: string
  typeNames?: string
}

export interface ListedEmployee {
  id: number
  ouId: number
  employeeCode: string
  employeeName: string
  mobile: string
  moblieAreaCode?: string
  /** The names of the positions. */
  employeeType: string[]
  employeeShopNames?: string | string[]
  /** Whether the employee works here, and whether the employee can be chosen. */
  status: boolean | number
  statusTValue: string
  enableStatus: number
  enableStatusTValue: string
}

const placeFilter = (
  control: 'shop' | 'stock',
  more: Pick<PickFilter<Query>, 'label' | 'ids' | 'names' | 'take'>,
): PickFilter<Query> => ({
  ...more,
  kind: 'pick',
  key: control,
  request: ({ ouId }, { t }) => placeRequest(control, ouId, t, { multiple: control === 'shop' }),
})

export const staff: MasterListKind<Query, ListedEmployee> = {
  manager: 'EmployeeManagement',
  method: 'GetAll',
  routeName: 'staff',
  record: 'pages/BasicData/BasicMoudle/StaffData/staffDataDetail',
  nameField: 'employeeName',
  searchField: 'searchKey',
  statusField: 'employeeStatus',
  sureDelete: ['sureDeleteStaff', '确定是否删除该职员资料'],
  query: ({ ouId, ouName }) => ({ searchKey: '', ouId: [ouId], employeeStatus: '', ouName, sorting: '' }),
  sentFields: ({ shopNames: _shops, stockNames: _stocks, typeNames: _types, ...query }) => query,
  orders: [
    { text: ['default', '默认'], fields: {} },
    { text: ['Code', '编码'], fields: { sorting: 'EmployeeCode ASC' } },
    { text: ['Name', '名称'], fields: { sorting: 'EmployeeName ASC' } },
    { text: ['UpdateTme', '更新时间'], fields: { sorting: 'ModifiedTime ASC' } },
  ],
  filters: [
    ouFilter<Query>('ouId', { shopId: [], shopNames: '', stockId: '', stockNames: '' }),
    placeFilter('shop', {
      label: ['shop', '店铺'],
      ids: 'shopId',
      names: 'shopNames',
      take: (rows) => ({
        shopId: rows.map(({ id }) => Number(id)),
        shopNames: rows.map(({ shopName }) => shopName).join(','),
      }),
    }),
    placeFilter('stock', {
      label: ['warehouse', '仓库'],
      ids: 'stockId',
      names: 'stockNames',
      take: ([{ id, stockName }]) => ({ stockId: Number(id), stockNames: String(stockName) }),
    }),
    treeFilter<Query>({
      key: 'employeeTypes',
      label: ['EmployeeType', '职员类型'],
      title: ['EmployeeType', '职员类型'],
      ids: 'typeId',
      names: 'typeNames',
      tree: () => trees.items('employeeType', 'name'),
    }),
  ],
}
