import { getUTCStart } from '@/common'
import type { ListKind, PickFilter } from '@/lists'
import { selectRequests } from '@/pos/counter'
import { till } from '@/pos/sale'
import { idsOf, namesOf } from '@/select'
import type { Header } from './paymentOrder'

export type ListedPayment = Header & { checkTime: string }

const query = () => {
  const { ouId, shopId } = till()
  return {
    billCode: '',
    ouId: [ouId],
    shopId: [shopId],
    RouteName: 'shiftPaymentOrder',
    createdTimeBigen: '' as Date | '',
    createdTimeEnd: '' as Date | '',
    checkTimeBigen: '',
    checkTimeEnd: '',
    counterId: [] as number[],
    counterName: '',
    cashierId: [] as number[],
    cashierName: '',
    classIds: [] as number[],
    className: '',
    auditStatus: null,
    ids: [],
    moduleId: 0,
    sorting: '',
  }
}
type Query = ReturnType<typeof query>

const ofShop = (
  key: string,
  label: PickFilter<Query>['label'],
  [ids, names]: [keyof Query, keyof Query],
  requestKey: keyof typeof selectRequests,
  take: PickFilter<Query>['take'],
): PickFilter<Query> => ({
  kind: 'pick',
  key,
  label,
  ids,
  names,
  take,
  request: (_query, { t }) => ({ key, multiple: true, ...selectRequests[requestKey](till(), t) }),
})

/** The shop's payment orders. */
export const paymentOrders: ListKind<Query, ListedPayment> = {
  texts: ['POSCashRegister', 'MPOS'],
  service: 'retailPort',
  url: 'SdOndutyShiftPaymentService/GetList',
  pageFields: ['skipCount', 'maxResultCount'],
  pageSize: 25,
  query,
  beginsItself: false,
  opensFirst: false,
  empty: ['noPaymentOrders', '这段时间没有缴款单'],
  period: {
    offers: ['today', 'yesterday', 'last7days', 'last30days'],
    first: 'last7days',
    custom: true,
    min: () => new Date(getUTCStart(-360)),
    fields: ([createdTimeBigen, createdTimeEnd]) => ({ createdTimeBigen, createdTimeEnd }),
  },
  search: [{ field: 'billCode', text: ['billCode', '单号'] }],
  filters: [
    ofShop('counterID', ['CashierName', '收银台'], ['counterId', 'counterName'], 'counter', (rows) => ({
      counterId: idsOf(rows),
      counterName: namesOf(rows, 'counterName'),
    })),
    ofShop('employeeID', ['Cashier', '收银员'], ['cashierId', 'cashierName'], 'cashier', (rows) => ({
      cashierId: idsOf(rows),
      cashierName: namesOf(rows, 'employeeName'),
    })),
    ofShop('classID', ['Frequencys', '班次'], ['classIds', 'className'], 'shift', (rows) => ({
      classIds: idsOf(rows),
      className: namesOf(rows, 'className'),
    })),
    { kind: 'dates', label: ['reviewDate', '审核日期'], from: 'checkTimeBigen', to: 'checkTimeEnd' },
  ],
  detail: (id) =>
    `pages/mobilePOS/shiftPaymentOrder/shiftPaymentOrderDetailsRouter/shiftPaymentOrderDetailsRouter?id=${id || 'default'}`,
}
