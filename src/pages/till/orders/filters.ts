import { serverTime } from '@/common'
import { serviceUrl, type Text, type Translate } from '@/api'
import { daysOf, type Filter, type PickFilter } from '@/lists'
import { DigitalTypeParameters, selectRequests } from '@/pos/counter'
import { searchData } from '@/pos/orders'
import { idsOf, namesOf, type SelectRequest } from '@/select'

type Sent = ReturnType<typeof searchData>
/** The filters for sales. Their days are dates while somebody chooses them. */
export type Query = Omit<Sent, 'billDateStart' | 'billDateEnd' | 'billTimeStrat' | 'billTimeEnd'> &
  Record<'billDateStart' | 'billDateEnd' | 'billTimeStrat' | 'billTimeEnd', Date | string>

/** The last week of this counter. */
export function startQuery(): Query {
  const [billDateStart, billDateEnd] = daysOf('last7days', serverTime())
  return { ...searchData(), billDateStart, billDateEnd }
}

/** The number of days that the back end looks back. */
const lookBackDays = 180
export const oldest = () => new Date(serverTime().setHours(0, 0, 0, 0) - lookBackDays * 86_400_000)

/** How the office has settled a return application. */
export const applicationStates: { value: number; text: Text }[] = [
  { value: 0, text: ['notAudit', '未审核'] },
  { value: 3, text: ['sdRtoreqReportListtips', '审核不通过'] },
  { value: 4, text: ['auditDone', '已审核'] },
  { value: 6, text: ['outDate', '已过期'] },
]
export const returnStates: { value: number; text: Text }[] = [
  { value: 0, text: ['all', '全部'] },
  { value: 1, text: ['NotReturned', '未退货'] },
  { value: 2, text: ['PartialReturn', '部分退货'] },
  { value: 3, text: ['AllReturns', '全部退货'] },
]
export const appliesForReturns = () => DigitalTypeParameters('SD0176') !== 0

const place = ({ ouId, shopId }: Query) => ({ ouId: ouId[0], shopId: shopId[0] })

const pick = (
  key: string,
  label: Text,
  [ids, names]: [keyof Query, keyof Query],
  request: (query: Query) => Omit<SelectRequest, 'key'>,
  take: PickFilter<Query>['take'],
  more: Partial<PickFilter<Query>> = {},
): PickFilter<Query> => ({
  kind: 'pick',
  key,
  label,
  ids,
  names,
  request: (query) => ({ key, ...request(query) }),
  take,
  ...more,
})

/** The filter sheet. Counter and staff belong to a shop: they are cleared when another one is chosen. */
export const filters = (t: Translate): Filter<Query>[] => [
  {
    kind: 'dates',
    label: ['saleDate1', '销售日期'],
    from: 'billDateStart',
    to: 'billDateEnd',
    min: oldest,
    required: true,
  },
  pick(
    'shopId',
    ['saleShopName', '销售店铺'],
    ['shopId', 'shopName'],
    (query) => selectRequests.shop(place(query), t),
    (rows) => ({
      shopId: idsOf(rows),
      shopName: namesOf(rows, 'shopName'),
      employeeIds: [],
      employeeName: '',
      createrIds: [],
      createrIdsName: '',
      counterIds: [],
      counterName: '',
    }),
    { isLocked: ({ scope }) => scope.isStore, required: true },
  ),
  pick(
    'counterID',
    ['CashierName', '收银台'],
    ['counterIds', 'counterName'],
    (query) => ({ ...selectRequests.counter(place(query), t), queryKey: undefined }),
    (rows) => ({ counterIds: idsOf(rows), counterName: namesOf(rows, 'counterName') }),
  ),
  pick(
    'employeeIds',
    ['PersonnelName', '营业员'],
    ['employeeIds', 'employeeName'],
    (query) => ({ ...selectRequests.cashier(place(query), t), title: t('SelectSalesperson', '选营业员') }),
    (rows) => ({ employeeIds: idsOf(rows), employeeName: namesOf(rows, 'employeeName') }),
  ),
  pick(
    'createrIds',
    ['clerk', '职员'],
    ['createrIds', 'createrIdsName'],
    (query) => ({ ...selectRequests.cashier(place(query), t), title: t('selectClerk', '选择职员'), multiple: true }),
    (rows) => ({ createrIds: idsOf(rows), createrIdsName: namesOf(rows, 'employeeName') }),
  ),
  pick(
    'saleTypeId',
    ['saleType', '销售类型'],
    ['saleTypeId', 'saleTypeName'],
    () => ({
      title: t('saleTypeName', '选销售类型'),
      type: 'get',
      url: serviceUrl('basicPort', 'DataDictionary/GetDictItem'),
      params: { dictName: 'SD_POS_SaleType', culture: 'zn' },
      rightProp: 'itemName',
      selectKey: 'itemValue',
    }),
    (rows) => ({ saleTypeId: idsOf(rows, 'itemValue'), saleTypeName: namesOf(rows, 'itemName') }),
  ),
  { kind: 'choice', label: ['toC_ReturnStatus', '退货状态'], field: 'refundStatus', options: returnStates },
  { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
  { kind: 'text', label: ['ProductName', '商品名称'], field: 'productName' },
  { kind: 'text', label: ['billCode', '单号'], field: 'billCode' },
  { kind: 'text', label: ['SmallTicketNo', '小票号'], field: 'smallTicketNo' },
  { kind: 'text', label: ['MemberCode', '会员卡号'], field: 'memberCard' },
  { kind: 'text', label: ['Remark', '备注'], field: 'remark' },
]

/** Where the office must approve late returns: the state of the request, and when it was made. */
export const applicationFilters: Filter<Query>[] = [
  { kind: 'choice', label: ['ReturnApplicationStatus', '退货申请状态'], field: 'status', options: applicationStates },
  {
    kind: 'dates',
    label: ['ReturnpplicationTime', '退货申请时间'],
    from: 'billTimeStrat',
    to: 'billTimeEnd',
    min: oldest,
  },
]
