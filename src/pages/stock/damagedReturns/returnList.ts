import { GET_DAY } from '@/common'
import { sidePicks, type BillListKind, type ListedBill } from '@/bills/list'
import { CHECK_SD0086, type Status } from '@/bills/review'
import type { ListContext } from '@/lists'
import { stockRequest } from '@/select'
import type { Scope } from '@/store'
import { pageKey } from './damagedReturn'

export interface ListedReturn extends ListedBill {
  billCode: string
  createdTime: string
  stockName: string
  status?: Status
  statusName?: string
  qty?: number
}

const query = ({ ouId, ouName }: Scope) => ({
  RouteName: pageKey,
  BillCode: '',
  CreateDtStart: GET_DAY(-6, 'begin') as Date | '',
  CreateDtEnd: GET_DAY(0, 'end') as Date | '',
  CheckDtStart: '' as Date | '',
  CheckDtEnd: '' as Date | '',
  OutIds: [ouId],
  OuName: ouName,
  StockIds: [] as number[],
  StockName: '',
  CreateBy: '',
  BillStatus: '',
  Status: [0],
  MovereqCode: '',
  SkuCodes: [],
  BardCodes: [],
  Remark: '',
  ProductCode: '',
  ProductName: '',
})
export type ReturnQuery = ReturnType<typeof query>

const isStore = ({ scope }: ListContext) => scope.isStore

export const returnList: BillListKind<ReturnQuery, ListedReturn> = {
  pageKey,
  url: 'InvDefectreqManagement/QueryData',
  query,
  isOfStock: true,
  // A shop only returns goods from its own warehouse.
  presets(asked, { scope: { shop } }) {
    if (shop) Object.assign(asked, { StockIds: [shop.stockId], StockName: shop.stockName })
  },
  tabs: [
    { text: ['soditNot', '未送审'], fields: { Status: [0] } },
    { text: ['sodit', '已送审'], fields: { Status: [1] } },
    { text: ['alreadyTakeEffect', '已生效'], fields: { Status: [4] } },
    { text: ['all', '全部'], fields: { Status: [] } },
  ],
  search: [
    { field: 'BillCode', text: ['BillCode', '单号'] },
    { field: 'ProductCode', text: ['ProductCode', '商品编码'] },
  ],
  filters: [
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'CreateDtStart', to: 'CreateDtEnd' },
    { kind: 'dates', label: ['AuditTime', '审核时间'], from: 'CheckDtStart', to: 'CheckDtEnd' },
    ...sidePicks<ReturnQuery>({
      fields: { ou: 'OutIds', ouName: 'OuName', stock: 'StockIds', stockName: 'StockName' },
      ou: { key: 'ou', label: ['Ou', '组织'], isLocked: isStore },
      stock: {
        key: 'stock',
        label: ['warehouse', '仓库'],
        isLocked: isStore,
        request: ({ OutIds }) =>
          stockRequest('stock', { RouteName: pageKey, OuIdList: OutIds, containOoss: 1 }, { contactControl: true }),
      },
    }),
    { kind: 'text', label: ['ProductName', '商品名称'], field: 'ProductName' },
    { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
  ],
  remarkSpan: { remark: 'Remark', from: 'CreateDtStart', to: 'CreateDtEnd', dateName: ['CreatedDate', '创建日期'] },

  detail: (id) => `pages/inv/disabilityReturnApplication/disabilityReturnApplicationDetail?id=${id}`,
  add: {
    gates: [(_context, { OutIds }) => CHECK_SD0086(OutIds[0])],
    ways: (context) => [{ text: ['manualAdd', '手工新增'], address: returnList.detail(0, context) }],
  },
}
