import type { PurchaseKey, PurchaseKind } from '../kind'
import { purchaseDelivery } from './purchaseDelivery'
import { purchaseOrder } from './purchaseOrder'
import { purchaseReturn } from './purchaseReturn'
import { purchaseStockIn } from './purchaseStockIn'
import { purchaseStockOut } from './purchaseStockOut'

const kinds: Record<PurchaseKey, PurchaseKind> = {
  purchaseOrder,
  purchaseDelivery,
  purchaseStockIn,
  purchaseReturn,
  purchaseStockOut,
}

export const kindOf = (key: PurchaseKey) => kinds[key]
