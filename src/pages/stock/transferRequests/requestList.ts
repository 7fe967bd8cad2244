import { sideQuery, type SideField } from '@/bills/header'
import type { BillListKind, Filter } from '@/bills/list'
import { CHECK_MONTH_BALANCE, CHECK_SD0086 } from '@/bills/review'
import { patch } from '@/common'
import type { ListContext } from '@/lists'
import type { Scope } from '@/store'
import { listLocked } from './fieldLocks'
import { ownSide, sidePresets, partnerStocks, requestKind, rulesOf, usualSide } from './requestKind'
import { requestQuery, search, sideFilters, type ListedRequest } from './requestQuery'
import { listOffer } from './stockChoice'

const kindOf = ({ options }: ListContext) => requestKind(options.text('Value'))

const query = (scope: Scope) => ({
  ...requestQuery(scope),
  Status: [0],
  BusinessStatus: [1],
  // A shop's own warehouse, on either side.
  DefaultStock: 0,
  QueryStockType: 0,
  Remark: '',
  ProductCode: '',
  ProductName: '',
})
type Query = ReturnType<typeof query>

const isLocked = (field: SideField, context: ListContext) =>
  listLocked(field, {
    kind: kindOf(context),
    parameters: context.parameters,
    scope: context.scope,
    isAssigned: context.defaultStocks.length === 1,
  })

/** Warehouses that the user names take the place of the shop's own. */
const sides = (
  sideFilters({
    isLocked,
    offer(side, context) {
      const { stockTypeId, ...control } = listOffer(side, kindOf(context), context.parameters, context.scope)
      return { params: { stockTypeId }, ...control, defaultStocks: context.defaultStocks }
    },
  }) as Filter<Query>[]
).map((filter) =>
  filter.kind === 'pick' && filter.key.endsWith('Stock')
    ? {
        ...filter,
        take: (...chosen: Parameters<typeof filter.take>) => ({ ...filter.take(...chosen), DefaultStock: 0 }),
      }
    : filter,
)

const page = 'pages/inv/applicationForAllocation/applicationForAllocationDetail'

export const requestList: BillListKind<Query, ListedRequest> = {
  pageKey: 'applicationForAllocation',
  url: 'InvMovereqManagement/QueryData',
  query,
  isOfStock: true,
  parameters: { KC0022: '0', KC0023: '0', KC0072: '1' },

  async presets(listQuery, context) {
    const { scope, parameters } = context
    const kind = kindOf(context)
    if (rulesOf(kind).listsPartners) context.defaultStocks = await partnerStocks(kind, scope)
    const presetSides = sidePresets(ownSide(kind, parameters), parameters, scope, context.defaultStocks)
    const usual = usualSide(parameters)
    if (parameters.KC0072 === '0' && usual) presetSides[usual].ou = true
    patch(listQuery, sideQuery(presetSides, scope))
    if (!rulesOf(kind).ownSide && scope.shop) listQuery.DefaultStock = scope.shop.stockId!
  },

  tabs: [
    {
      text: ['NotTransferredOut', '未调出'],
      fields: { BusinessStatus: [1] },
      parts: [
        { text: ['soditNot', '未送审'], fields: { Status: [0] } },
        { text: ['sodit', '已送审'], fields: { Status: [1] } },
        { text: ['auditDone', '已审核'], fields: { Status: [2] } },
        { text: ['alreadyTakeEffect', '已生效'], fields: { Status: [4] } },
      ],
    },
    { text: ['TransferredOut', '已调出'], fields: { BusinessStatus: [3], Status: [] } },
    { text: ['TransferredIn', '已调入'], fields: { BusinessStatus: [4], Status: [] } },
    { text: ['all', '全部'], fields: { BusinessStatus: [], Status: [] } },
  ],
  search,
  filters: [
    { kind: 'dates', label: ['BillDate', '开单日期'], from: 'BillTimeStart', to: 'BillTimeEnd' },
    { kind: 'dates', label: ['preOutDate', '预计调出'], from: 'PreOutTimeStart', to: 'PreOutTimeEnd' },
    ...sides,
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'ProductCode' },
    { kind: 'text', label: ['ProductName', '商品名称'], field: 'ProductName' },
    { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
  ],
  remarkSpan: { remark: 'Remark', from: 'BillTimeStart', to: 'BillTimeEnd', dateName: ['BillDate', '开单日期'] },

  // The list of both directions opens its requests with `from=undefined`, by which they recognise it.
  detail: (id, context) => `${page}?id=${id}&from=${kindOf(context) === 'plain' ? 'undefined' : kindOf(context)}`,
  add: {
    gates: [CHECK_MONTH_BALANCE, ({ scope }) => CHECK_SD0086(scope.ouId)],
    ways: (context) => [{ text: ['manualAdd', '手工新增'], address: requestList.detail(0, context) }],
  },
}
