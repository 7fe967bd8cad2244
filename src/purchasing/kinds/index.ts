import type { PurchaseKey, PurchaseKind } from '../kind'
import { purchaseDelivery } from './purchaseDelivery'
import { purchaseOrder } from './purchaseOrder'
import { purchaseStockIn } from './purchaseStockIn'

export const kinds: { [key in PurchaseKey]?: PurchaseKind } = { purchaseOrder, purchaseDelivery, purchaseStockIn }

/** Of those whose pages exist. */
export const kindOf = (key: PurchaseKey) => kinds[key]!
