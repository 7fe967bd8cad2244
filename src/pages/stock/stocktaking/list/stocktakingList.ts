import { call } from '@/api'
import { sidePicks, type BillListKind, type ListedBill } from '@/bills/list'
import { CHECK_MONTH_BALANCE, type Status } from '@/bills/review'
import { useBillTexts } from '@/bills/texts'
import type { ListContext } from '@/lists'
import { isRefusal } from '@/changes'
import { GET_DAY, patch } from '@/common'
import { pageFrom } from '@/components'
import { device, dialogs, toast } from '@/platform'
import { stockRequest } from '@/select'
import { type Scope, state } from '@/store'
import { isOurs, TASK_STATUS } from '@/sync'
import { ordersOnDevice } from './ordersOnDevice'

export interface ListedCount extends ListedBill {
  billCode: string
  createdTime: string
  firstCheckStatus: Status
  stockName: string
  firstCounter: string
  firstQty: number
  countStatusName?: string
  zoning?: boolean
}

const url = 'InvStockcountManagement/QueryData'
const page = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'

/** Opened for counting by zones (2), the list shows only orders that have them. */
const isZoned = ({ options }: ListContext) => options.number('type') === 2

const query = ({ ouId, ouName }: Scope) => ({
  RouteName: 'stocktakingOrder',
  BillCode: '',
  ManualCode: '',
  CreatedBy: [] as number[],
  Status: [] as number[],
  CountStatus: [] as number[],
  OuId: [ouId],
  OuName: ouName,
  StockId: [] as number[],
  StockName: '',
  CreatedTimeStart: GET_DAY(-6, 'begin') as Date | '',
  CreatedTimeEnd: GET_DAY(0, 'end') as Date | '',
  EffectiveTimeStart: '',
  EffectiveTimeEnd: '',
  Remark: '',
  Sorting: '',
  zoning: undefined as true | undefined,
})
type Query = ReturnType<typeof query>

const isStore = ({ scope }: ListContext) => scope.isStore

async function mayCount() {
  if (state.downLoadTaskCache.status !== TASK_STATUS.RUNNING) return true
  await dialogs.alert(useBillTexts()('StocktakingOrderTips3', '当前正在同步数据，无法操作盘点数据'))
  return false
}

interface Found {
  items: ListedCount[]
  totalCount: number
}
/** The back end didn't answer: newer orders may be missing, and must not be made a second time. */
type Silence = { isSilent: boolean }

/** Without a network, the list shows the last answer of the back end, and the orders that were downloaded since. */
async function ask(body: object, options: object): Promise<Found & { totals: Silence }> {
  const quiet = isOurs('stocktaking')
  const { SkipCount: skip, MaxResultCount: take } = body as { SkipCount: number; MaxResultCount: number }
  const totals = { isSilent: true }
  const headers = () => (totals.isSilent = false)
  const knownPage = await call.post<Found>('inventoryPort', url, body, { ...options, quiet, headers }).then(
    (answer) => pageFrom(answer, { skip, take }),
    (error) => {
      if (!quiet || isRefusal(error)) throw error
      return undefined
    },
  )
  if (knownPage && (device.online || !quiet)) return { ...knownPage, totals }
  if (skip) return { ...(knownPage ?? { items: [], totalCount: skip }), totals }
  const knownIds = new Set(knownPage?.items.map(({ id }) => id))
  const deviceOrders = (await ordersOnDevice(body)).filter(({ id }) => !knownIds.has(id))
  const items = [...(knownPage?.items ?? []), ...deviceOrders].sort((one, other) => other.id - one.id)
  return { items, totalCount: Math.max(knownPage?.totalCount ?? 0, items.length), totals }
}

/** Only the back end can number an order. */
async function hasNetwork() {
  if (!device.online) toast(useBillTexts()('AbnormalNetworkConnection', '网络连接异常, 无法新增!'))
  return device.online
}

export const stocktakingList: BillListKind<Query, ListedCount, Silence> = {
  pageKey: 'stocktakingOrder',
  url,
  ask,
  isKept: true,
  query,
  isOfStock: true,
  presets(listQuery, context) {
    const { shop } = context.scope
    if (shop?.stockId) patch(listQuery, { StockId: [shop.stockId], StockName: shop.stockName })
    if (isZoned(context)) listQuery.zoning = true
  },

  tabs: [
    { text: ['onTakeEffect', '未生效'], fields: { Status: [0, 1, 2, 3] } },
    { text: ['alreadyTakeEffect', '已生效'], fields: { Status: [4] } },
    { text: ['invalids', '已作废'], fields: { Status: [5] } },
    { text: ['all', '全部'], fields: { Status: [] } },
  ],
  search: [
    { field: 'BillCode', text: ['BillCode', '单号'] },
    { field: 'ManualCode', text: ['ManualCode', '手工单号'] },
  ],
  filters: [
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'CreatedTimeStart', to: 'CreatedTimeEnd' },
    { kind: 'dates', label: ['effectiveDate', '生效日期'], from: 'EffectiveTimeStart', to: 'EffectiveTimeEnd' },
    ...sidePicks<Query>({
      fields: { ou: 'OuId', ouName: 'OuName', stock: 'StockId', stockName: 'StockName' },
      ou: { key: 'ou', label: ['Ou', '组织'], isLocked: isStore },
      stock: {
        key: 'stock',
        label: ['warehouse', '仓库'],
        isLocked: isStore,
        request: ({ OuId }) =>
          stockRequest(
            'stock',
            { RouteName: 'stocktakingOrder', OuIdList: OuId, containOoss: 1 },
            { contactControl: true },
          ),
      },
    }),
    { kind: 'text', label: ['remark', '备注'], field: 'Remark' },
  ],
  remarkSpan: {
    remark: 'Remark',
    from: 'CreatedTimeStart',
    to: 'CreatedTimeEnd',
    dateName: ['CreatedDate', '创建日期'],
  },

  detail: (id, context, order) =>
    `${page}?id=${id}&billCode=${encodeURIComponent(order?.billCode ?? '')}&type=${isZoned(context) || order?.zoning ? 2 : 1}`,
  add: {
    gates: [mayCount, hasNetwork, CHECK_MONTH_BALANCE],
    ways: (context) => [{ text: ['Add', '新增'], address: stocktakingList.detail(0, context) }],
  },
}
