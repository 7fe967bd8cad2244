/** Lists and records of master data: see README.md. */
export { codeRuleRoute } from './codeRule'
export { areaFilter, ouFilter, treeFilter } from './filters'
export type { MasterListKind, MasterQuery } from './kind'
export { default as MasterCard } from './MasterCard.vue'
export { default as MasterList } from './MasterList.vue'
export { areasOf, trees, type Tree } from './trees'
