/**
 * One bill and its page. A kind is data that says how its bills are loaded, checked and saved (`kind.ts`). `useBill`
 * does this work, and `BillFrame` is the page. How a bill is loaded is in `loading/`, how a save gets through in `saving/`.
 */
export { default as BillFrame } from './BillFrame.vue'
export { default as OperationMenu, type Operation } from './OperationMenu.vue'
export { default as OperationList } from './OperationList.vue'
export type { Bill, BillFault, BillHeader, BillKind, HeaderForm, LinePage, RecentBill } from './kind'
export { recentDays } from './recentDays'
export { openNew } from './openNew'
export { transferFields, transferRecord, type TransferHeader } from './transferRecord'
export { useBill } from './useBill'
export { useParameters } from './useParameters'
