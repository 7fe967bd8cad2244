/**
 * Lists of bills, and bills that are made from others. Begin with `kind.ts`: a list is a `BillListKind`, which `useBillList`
 * loads and `BillListFrame` shows.
 */
export { default as BillCard } from './BillCard.vue'
export { default as BillListFrame } from './BillListFrame.vue'
export { default as CirculateMark } from './CirculateMark.vue'
export { useMaking } from './useMaking'
export type { BillListKind, Filter, ListedBill } from './kind'
export { sidePicks } from './sidePicks'
export { statusOptions, useBillList } from './useBillList'
export { useCirculation } from './useCirculation'
export { wantsEarlier } from './wantsEarlierBill'
