/*
 * Describes the input rows for a SKU as data. Barcode and retail price make up the short form, and
 * unfolding appends the rarer rows after them, so the first two keep their place.
 */
import type { Text } from '@/api'
import { statusRow } from '@/masterData'
import type { RecordRow } from '@/records'
import type { Sku } from './skus'

/**
 * The number rule sets a minimum of 0 and two decimals, also for `discount`.
 */
const price = (label: Text, field: string): RecordRow<Sku> => ({
  kind: 'text',
  label,
  field,
  number: { min: 0, decimalLen: 2 },
})

const daily: RecordRow<Sku>[] = [
  { kind: 'text', label: ['BarCode', '条码'], field: 'barcode' },
  price(['retailPrice', '零售价'], 'retailPrice'),
]
const rare: RecordRow<Sku>[] = [
  { kind: 'text', label: ['barcode1', '条码 1'], field: 'barcode1' },
  price(['purchasePrice', '进货价'], 'purchasePrice'),
  price(['vipPrice', '会员价'], 'vipPrice'),
  price(['costPrice', '成本价'], 'costPrice'),
  price(['wholePrice', '批发价'], 'wholePrice'),
  price(['discount', '折扣'], 'discount'),
  statusRow(),
  { kind: 'text', label: ['remark', '备注'], field: 'remark' },
]

/** What one types into a SKU. */
export const skuRows = (isUnfolded: boolean) => (isUnfolded ? [...daily, ...rare] : daily)
