/**
 * The customers of a guide: members, and fans who only follow the chain. Begin with `customers.ts`; their tags are changed through
 * `saveTags` alone.
 */
export {
  allFansQuery,
  askMembers,
  birthdaysWithin,
  birthdayText,
  daysUntil,
  detailsPageOf,
  fanListRequest,
  memberListRequest,
  nameOf,
  type Bounds,
  type CustomerRow,
  type FanSearchQuery,
  type MemberListQuery,
} from './customers'
export { default as CustomerFace } from './CustomerFace.vue'
export { default as CustomerLine } from './CustomerLine.vue'
export { default as PersonLine } from './PersonLine.vue'
export { allTags, changedTags, saveTags, type MemberTag } from './tags'
