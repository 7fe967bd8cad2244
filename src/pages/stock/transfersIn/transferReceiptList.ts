import { GET_DAY } from '@/common'
import { sidePicks, type BillListKind, type ListedBill } from '@/bills/list'
import type { Status } from '@/bills/review'
import type { ListContext } from '@/lists'
import { stockRequest } from '@/select'
import type { Scope } from '@/store'

interface Receipt extends ListedBill {
  billCode: string
  billDate: string
  outStockName: string
  inStockName: string
  inBillStatus: Status
  inBillStatusName: string
  outQty: number
  inQty: number
  manualCode?: string
}

/** The query of the list, in this service's own spelling. */
const query = ({ ouId, ouName, fields }: Scope) => ({
  RouteName: 'transferReceipt',
  billCode: '',
  billCodes: [] as string[],
  createdBy: [] as number[],
  status: [0],
  businessStatus: [] as number[],
  outOuId: [] as number[],
  outOuName: '',
  outStockId: [] as number[],
  outStockName: '',
  inOuId: [ouId],
  inOuName: ouName,
  inStockId: [] as number[],
  inStockName: '',
  outDateStart: GET_DAY(-6, 'begin') as Date | '',
  outDateEnd: GET_DAY(0, 'end') as Date | '',
  moveModeId: [] as number[],
  productOrSku: '',
  isInType: true,
  sBillNo: '',
  sorting: '',
  inCheckTimeStart: '',
  inCheckTimeEnd: '',
  ...fields,
  OuId: ouId,
  Remark: '',
  ProductCode: '',
  ProductName: '',
})
type Query = ReturnType<typeof query>

const warehouse = (key: 'outStockId' | 'inStockId', OuIdList: number[]) =>
  stockRequest(
    key,
    {
      RouteName: 'transferReceipt',
      OuIdList,
      containOoss: 1,
      wmsEnabled: '',
      isThirdPartyLogistics: '',
      dataPermission: key === 'inStockId',
    },
    { contactControl: key === 'inStockId' },
  )

const isCustomer = ({ scope }: ListContext) => scope.isCustomer
const isStore = ({ scope }: ListContext) => scope.isStore

export const transferReceiptList: BillListKind<Query, Receipt> = {
  pageKey: 'transferReceipt',
  url: 'InvMoveInoutManagement/QueryMoveInoutData',
  query,
  isOfStock: true,
  presets(asked, { scope: { shop } }) {
    if (shop) Object.assign(asked, { inStockId: [shop.stockId], inStockName: shop.stockName })
  },

  tabs: [
    { text: ['soditNot', '未送审'], fields: { status: [0] } },
    { text: ['sodit', '已送审'], fields: { status: [1] } },
    { text: ['alreadyTakeEffect', '已生效'], fields: { status: [4] } },
    { text: ['all', '全部'], fields: { status: [] } },
  ],
  search: [
    { field: 'billCode', text: ['BillCode', '单号'] },
    { field: 'productOrSku', text: ['goods', '商品'] },
  ],
  filters: [
    { kind: 'dates', label: ['InvOutDate', '调出日期'], from: 'outDateStart', to: 'outDateEnd' },
    ...sidePicks<Query>({
      fields: { ou: 'outOuId', ouName: 'outOuName', stock: 'outStockId', stockName: 'outStockName' },
      ou: { key: 'outOuId', label: ['organizationOut', '调出组织'], isLocked: isCustomer },
      stock: {
        key: 'outStockId',
        label: ['transferStockName', '调出仓库'],
        request: (asked) => warehouse('outStockId', asked.outOuId),
      },
    }),
    ...sidePicks<Query>({
      fields: { ou: 'inOuId', ouName: 'inOuName', stock: 'inStockId', stockName: 'inStockName' },
      ou: {
        key: 'inOuId',
        label: ['transferToOrganization', '调入组织'],
        isLocked: (context) => isStore(context) || isCustomer(context),
      },
      stock: {
        key: 'inStockId',
        label: ['inStockName', '调入仓库'],
        isLocked: isStore,
        request: (asked) => warehouse('inStockId', asked.inOuId),
      },
    }),
    { kind: 'text', label: ['sourceBillNo', '来源单号'], field: 'sBillNo' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'ProductCode' },
    { kind: 'text', label: ['ProductName', '商品名称'], field: 'ProductName' },
    { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
  ],
  remarkSpan: { remark: 'Remark', from: 'outDateStart', to: 'outDateEnd', dateName: ['InvOutDate', '调出日期'] },
  detail: (id) => `pages/inv/transferReceipt/transferReceiptModify?id=${id}`,
}
