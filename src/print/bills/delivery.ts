import { FLOAT_CALC, GetDateTime } from '@/common'
import type { PrintColumn, PrintRecord } from '../template/columns'
import { isDate, withDateTexts } from './printRecord'

const columns: PrintColumn[] = [
  { label: '序号', prop: 'seq' },
  { label: '商品条码', prop: 'barcode' },
  { label: '商品编码', prop: 'productCode' },
  { label: '商品名称', prop: 'productName' },
  { label: '商品规格', prop: 'productSpec' },
  { label: '数量', prop: 'qty' },
  { label: '零售价', prop: 'retailPrice' },
  { label: '结算价', prop: 'payPrice' },
  { label: '结算金额', prop: 'payamount' },
]
const addressFields = ['adAreaLevel1', 'adAreaLevel2', 'adAreaLevel3', 'adAreaLevel4', 'completeAddress']

interface Shown {
  lines: { qty: number }[]
  preDeliveryTime?: string
}

/** The values of an online order for its template: its print data, with what the page shows of it. */
export function deliveryPrint(printed: PrintRecord, { lines, preDeliveryTime = '' }: Shown) {
  const record: PrintRecord = {
    ...printed,
    soDate: isDate(printed.soDate) ? GetDateTime(printed.soDate) : '',
    completeAddress: addressFields.map((field) => printed[field] ?? '').join(''),
    jddjTotal: lines.reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty)), 0),
    preDeliveryTime,
  }
  return {
    record: withDateTexts(record),
    plugin: { dnOmniDtlBasicDtoColumn: columns } as Record<string, PrintColumn[]>,
  }
}
