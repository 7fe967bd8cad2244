/**
 * What the first pages share, such as the launcher and the service square: for whom the user works, which tabs he has,
 * and where he begins.
 */
export { firstPage, learnTabs, showTabs } from './tabs'
export { useStart } from './useStart'
export type { Workplace } from './useWorkplace'
export { default as WorkplaceBar } from './WorkplaceBar.vue'
