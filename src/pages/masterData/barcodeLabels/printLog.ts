import { call } from '@/api'
import { GetDateTime } from '@/common'
import type { ListKind } from '@/lists'

interface Logged {
  id: number
  barcode: string
  productCode: string
  productName: string
  printQty: number
  createdTime?: string
  creater?: string
}
const query = () => ({ Barcode: '', ProductKey: '', Type: 1, CreateStartTime: '', CreateEndTime: '' })
type Query = ReturnType<typeof query>

/** All labels that have been printed, by any user. */
export const printLog: ListKind<Query, Logged> = {
  texts: ['BasicDataAPPLanguage', 'BasicDataAPP'],
  pageSize: 15,
  query,
  opensFirst: false,
  empty: ['noLabelsPrinted', '这段时间没有打印记录'],
  ask: (body, options) =>
    call.get('basicPort', 'PrintTemplateManagement/GetBarcodePrintLog', body as Record<string, unknown>, options),
  tabs: [
    { text: ['BarCode', '条码'], fields: { Type: 1 } },
    { text: ['priceTag', '价签'], fields: { Type: 2 } },
  ],
  period: {
    offers: ['today', 'last7days', 'last30days'],
    first: 'last7days',
    custom: true,
    fields: ([from, to]) => ({ CreateStartTime: GetDateTime(from), CreateEndTime: GetDateTime(to) }) as Partial<Query>,
  },
  search: [
    { field: 'Barcode', text: ['BarCode', '条码'] },
    { field: 'ProductKey', text: ['productKey', '商品编码或名称'] },
  ],
}
