import { call, type Text } from '@/api'
import { dateText, serverTime } from '@/common'
import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'
import { stockRequest } from '@/select'
import { shopFields, ouFilter, presetShops, shopFilter, type OfShops } from '@/storeTerminal'
import type { Arrival } from './feedback'

interface Query extends OfShops {
  waybillCode: string
  routeName: string
  billNo: string
  startTime: Date | string
  endTime: Date | string
  checkStartTime: Date | string
  checkEndTime: Date | string
  outStockBillCodeStr: string
  outStockBillCode: string[]
  stockIds: number[]
  stockName: string
  signedStatus: number | ''
  checkStatusLst?: number[]
}

const unsignedRoute = 'otherWarehousingReceipts'
const tab = (text: Text, checkStatusLst: number[]) => ({
  text,
  fields: { routeName: 'signForFeedback', checkStatusLst },
})

/** The default period: two months for arrivals, and two weeks for the feedback on them. */
function lastDays(routeName: string, now = serverTime()) {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const from = routeName === unsignedRoute ? new Date(year, month - 2, day) : new Date(year, month, day - 14)
  return {
    startTime: dateText(from, 'Y/m/d H:i:s'),
    endTime: dateText(new Date(year, month, day, 23, 59, 59), 'Y/m/d H:i:s'),
  }
}

const feedbackAddress = '/pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackDetail'

export const feedbackList: ListKind<Query, Arrival> = {
  pageKey: 'signForFeedback',
  service: 'storeterminal',
  texts: 'StoreTerminalLaugale',
  query: (scope) => ({
    ...shopFields(scope),
    waybillCode: '',
    routeName: unsignedRoute,
    billNo: '',
    startTime: '',
    endTime: '',
    checkStartTime: '',
    checkEndTime: '',
    outStockBillCodeStr: '',
    outStockBillCode: [],
    stockIds: [],
    stockName: '',
    signedStatus: '',
  }),
  isOfShop: true,
  presets: presetShops,
  sentFields: ({ signedStatus, ...query }) => ({
    ...query,
    ...(signedStatus && { signedStatus }),
    ...(!query.startTime && lastDays(query.routeName ?? unsignedRoute)),
  }),
  async ask(body, options) {
    if ((body as Query).routeName !== unsignedRoute)
      return call.post('storeterminal', 'StSignedFeedback/GetSignedList', body, options)
    const reply = await call.post<{ items: Arrival[] | null } | null>(
      'storeterminal',
      'StSignedFeedback/GetWaitSignedList',
      body,
      options,
    )
    // Arrivals without feedback have no status, whatever the status of their receipt is.
    return { ...reply, items: (reply?.items ?? []).map((row) => ({ ...row, checkStatus: undefined })) }
  },
  // Several arrivals may belong to one request.
  idOf: ({ invCode, billNo }) => invCode || billNo,
  tabs: [
    { text: ['Unsigned', '未签收'], fields: { routeName: unsignedRoute } },
    tab(['Rejected', '已驳回'], [2]),
    tab(['notEntertained', '不受理'], [4]),
    tab(['Hassigned', '已签收'], [0, 1, 3]),
  ],
  search: [{ field: 'billNo', text: ['PleaseEnterTheOrderNumber', '请输入单号'] }],
  filters: [
    ouFilter<Query>(),
    shopFilter<Query>('storeDecorationReqOrder'),
    {
      kind: 'pick',
      key: 'stockId',
      label: ['warehouse', '仓库'],
      ids: 'stockIds',
      names: 'stockName',
      isLocked: ({ scope }) => scope.isStore,
      request: ({ ouIds }, { t }) =>
        stockRequest(
          'stockId',
          { routeName: 'signForFeedback', OuIdList: ouIds, Status: -1, SearchKey: '' },
          { title: t('order006', '选仓库'), multiple: true, contactControl: true, colseAllCheck: true },
        ),
      take: (rows) => ({
        stockIds: rows.map(({ id }) => Number(id)),
        stockName: rows.map(({ stockName }) => stockName).join(','),
      }),
    },
    {
      kind: 'choice',
      label: ['signType', '签收类型'],
      field: 'signedStatus',
      options: [
        { value: 1, text: ['signedNormal', '正常签收'] },
        { value: 2, text: ['signedAbnormal', '异常签收'] },
      ],
    },
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'startTime', to: 'endTime' },
    { kind: 'dates', label: ['AuditDate', '审核日期'], from: 'checkStartTime', to: 'checkEndTime' },
  ],
  empty: ['noArrivals', '最近没有到货'],
  detail: (_id, _context, row) =>
    pageAddress(feedbackAddress, { isPage: row?.checkStatus === undefined ? 0 : 1, data: row && keyFields(row) }),
}

/** The fields that the page of an arrival gets. The page loads the rest. */
const keyFields = ({
  sBillNo,
  invCode,
  billNo,
  ouId,
  saleDnCode,
  inQty,
  waybillCode,
  shopName,
  checkStatus,
  checkStatusStr,
}: Arrival) => ({
  sBillNo,
  invCode: invCode || billNo,
  ouId,
  saleDnCode,
  inQty,
  waybillCode,
  shopName,
  checkStatus,
  checkStatusStr,
})
