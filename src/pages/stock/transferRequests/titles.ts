import type { Text } from '@/api'
import type { RequestKind } from './requestKind'

/** The names of the kinds in the menus. */
export const titles: Record<RequestKind, Text> = {
  plain: ['applicationForAllocation', '调拨申请单'],
  listOfRequirements: ['listOfRequirements', '要货申请单'],
  returnInvoice: ['returnInvoice', '退货申请单'],
}
