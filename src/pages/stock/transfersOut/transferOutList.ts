import { ref } from 'vue'
import { GET_DAY, patch } from '@/common'
import { sideQuery } from '@/bills/header'
import { sidePicks, type BillListKind, type ListedBill } from '@/bills/list'
import { CHECK_MONTH_BALANCE, type Status } from '@/bills/review'
import type { ListContext } from '@/lists'
import { stockRequest } from '@/select'
import type { Scope } from '@/store'
import { ownSides } from './ownSides'
import { quickStocks } from './quickStocks'

interface Transfer extends ListedBill {
  billCode: string
  createdTime: string
  outStockName: string
  inStockName: string
  outBillStatus: Status
  outBillStatusName: string
  outQty: number
  manualCode?: string
}

const page = 'pages/inv/transferOutOfStock/transferOutOfStockDetail'
const isQuick = ({ options }: ListContext) => options.text('type') === 'quickAllocation'

const query = ({ ouId, fields }: Scope) => ({
  RouteName: 'transferOutOfStock',
  BillCode: '',
  BillCodes: [] as string[],
  CreatedBy: [] as number[],
  Status: [] as number[],
  BusinessStatus: [] as number[],
  OutOuId: [] as number[],
  OutOuName: '',
  OutStockId: [] as number[],
  OutStockName: '',
  InOuId: [] as number[],
  InOuName: '',
  InStockId: [] as number[],
  InStockName: '',
  OutDateStart: GET_DAY(-6, 'begin') as Date | '',
  OutDateEnd: GET_DAY(0, 'end') as Date | '',
  InDateStart: '',
  InDateEnd: '',
  OutCheckTimeStart: '',
  OutCheckTimeEnd: '',
  MoveModeId: [] as number[],
  ProductOrSku: '',
  Sorting: '',
  ...fields,
  OuId: ouId,
  Remark: '',
  ProductCode: '',
  ProductName: '',
})
type Query = ReturnType<typeof query>

/** A side's organisation and warehouse. The user can't change the user's own side. */
const sideFilters = (name: 'out' | 'in') => {
  const [ou, stock] = name === 'out' ? (['OutOuId', 'OutStockId'] as const) : (['InOuId', 'InStockId'] as const)
  const ownSideValue = name === 'out' ? '0' : '1'
  const isOwn = ({ parameters }: ListContext) => !parameters.KC0025 || parameters.KC0025 === ownSideValue
  return sidePicks<Query>({
    fields:
      name === 'out'
        ? { ou, ouName: 'OutOuName', stock, stockName: 'OutStockName' }
        : { ou, ouName: 'InOuName', stock, stockName: 'InStockName' },
    ouFollows: ({ parameters }) => parameters.KC0072 === '1',
    ou: {
      key: `${name}Ou`,
      label: name === 'out' ? ['organizationOut', '调出组织'] : ['transferToOrganization', '调入组织'],
      isLocked: (context) =>
        context.parameters.KC0072 === '1' ||
        (context.scope.isStore && (isOwn(context) || context.defaultStocks.length > 0)) ||
        (context.scope.isCustomer && isOwn(context)),
    },
    stock: {
      key: `${name}Stock`,
      label: name === 'out' ? ['transferStockName', '调出仓库'] : ['inStockName', '调入仓库'],
      isLocked: (context) => context.scope.isStore && (isOwn(context) || context.defaultStocks.length === 1),
      needs: (listQuery, { parameters }) => {
        if (parameters.KC0072 !== '0' || listQuery[ou].length) return undefined
        return name === 'out' ? ['organizationOut', '调出组织'] : ['transferToOrganization', '调入组织']
      },
      request: (listQuery, { parameters, defaultStocks }) =>
        stockRequest(
          `${name}Stock`,
          {
            RouteName: 'transferOutOfStock',
            OuIdList: parameters.KC0072 === '0' ? listQuery[ou] : [],
            containOoss: 1,
            wmsEnabled: '',
            isThirdPartyLogistics: '',
          },
          {
            contactControl: parameters.KC0025 === ownSideValue || 'out',
            shopControl: parameters.KC0025 === ownSideValue || 'byShopWorkProperty',
            defaultStocks,
          },
        ),
    },
  })
}

/**
 * Whether the shop has tax-free warehouses, between which it can make quick transfers. Loaded each time before the ways to
 * add a bill are offered.
 */
const isTaxFree = ref(false)
async function askTaxFree(context: ListContext) {
  isTaxFree.value =
    context.scope.isStore && !isQuick(context) && (await quickStocks(context.scope).catch(() => [])).length > 0
  return true
}

export const transferOutList: BillListKind<Query, Transfer> = {
  pageKey: 'transferOutOfStock',
  url: 'InvMoveInoutManagement/QueryMoveInoutData',
  query,
  isOfStock: true,
  parameters: { KC0022: '0', KC0025: '0', KC0072: '1', Sys0037: '' },

  async presets(listQuery, context) {
    const { scope, parameters } = context
    if (isQuick(context)) context.defaultStocks = await quickStocks(scope)
    const sides = ownSides(parameters, scope, context.defaultStocks)
    if (parameters.KC0072 === '0') sides[parameters.KC0025 === '1' ? 'in' : 'out'].ou = true
    patch(listQuery, sideQuery(sides, scope))
  },

  tabs: [
    { text: ['NotTransferredOut', '未调出'], fields: { BusinessStatus: [1] } },
    { text: ['TransferredOut', '已调出'], fields: { BusinessStatus: [3] } },
    { text: ['TransferredIn', '已调入'], fields: { BusinessStatus: [4] } },
    { text: ['all', '全部'], fields: { BusinessStatus: [] } },
  ],
  search: [
    { field: 'BillCode', text: ['BillCode', '单号'] },
    { field: 'ProductOrSku', text: ['goods', '商品'] },
  ],
  filters: [
    { kind: 'dates', label: ['InvOutDate', '调出日期'], from: 'OutDateStart', to: 'OutDateEnd' },
    ...sideFilters('out'),
    ...sideFilters('in'),
    { kind: 'status', label: ['documentStatus', '单据状态'], field: 'Status' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'ProductCode' },
    { kind: 'text', label: ['ProductName', '商品名称'], field: 'ProductName' },
    { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
  ],
  remarkSpan: { remark: 'Remark', from: 'OutDateStart', to: 'OutDateEnd', dateName: ['InvOutDate', '调出日期'] },

  single: (id, { scope }) => ({
    ...query(scope),
    BusinessStatus: [],
    OutDateStart: '',
    OutDateEnd: '',
    OuId: 0,
    CustomersupplierId: 0,
    Id: id,
  }),
  detail: (id, context) => `${page}?id=${id}${isQuick(context) ? '&type=quickAllocation' : ''}`,
  add: {
    gates: [CHECK_MONTH_BALANCE, askTaxFree],
    ways: (context) => [
      ...(isQuick(context)
        ? []
        : [
            {
              text: ['TransferCenter2', '由申请单流转'] as [string, string],
              address: 'pages/inv/applicationForAllocation/applicationForAllocationCreat',
              isList: true,
            },
          ]),
      { text: ['manualAdd', '手工新增'], address: transferOutList.detail(0, context) },
      ...(isTaxFree.value && !isQuick(context)
        ? [{ text: ['quickAllocation', '快速调拨'] as [string, string], address: `${page}?id=0&type=quickAllocation` }]
        : []),
    ],
  },
}
