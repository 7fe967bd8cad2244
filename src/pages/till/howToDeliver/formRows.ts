import { addressRows, personRows, type Consignee } from '@/pos/delivery'
import type { RecordRow } from '@/records'

/** The fields for a parcel, and for goods that the customer fetches. */
export const formRows: Record<Consignee['delivery'], RecordRow<Consignee>[]> = {
  1: [
    ...addressRows,
    { kind: 'text', label: ['Postage', '邮费'], field: 'posTage', number: { min: 0, decimalLen: 2 } },
  ],
  2: personRows,
}
