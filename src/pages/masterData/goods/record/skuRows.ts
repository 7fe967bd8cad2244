import { statusRow } from '@/masterData'
import type { RecordRow } from '@/records'
import { priceNames, type Price, type Sku } from './skus'

const price = (field: Price): RecordRow<Sku> => ({
  kind: 'text',
  label: priceNames[field],
  field,
  number: { min: 0, decimalLen: 2 },
})

const daily: RecordRow<Sku>[] = [{ kind: 'text', label: ['BarCode', '条码'], field: 'barcode' }, price('retailPrice')]
const rare: RecordRow<Sku>[] = [
  { kind: 'text', label: ['barcode1', '条码 1'], field: 'barcode1' },
  price('purchasePrice'),
  price('vipPrice'),
  price('costPrice'),
  price('wholePrice'),
  price('discount'),
  statusRow(),
  { kind: 'text', label: ['remark', '备注'], field: 'remark' },
]

/** The rows that users type into a SKU. */
export const skuRows = (isUnfolded: boolean) => (isUnfolded ? [...daily, ...rare] : daily)
