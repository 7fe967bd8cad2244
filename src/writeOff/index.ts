/**
 * Writes off a customer's code once: an activity's code, or a coupon. Three sub-apps do it, each with its own `CodeService`;
 * the frames here are their pages.
 */
export { activeType, allowedVerifications, eventRegistration, noteActivities } from './activities'
export * from './assumed'
export { isOpenAt, statusText, type CodeAnswer, type CodeService, type Found } from './codeService'
export { recordsOf } from './records'
export type { Way } from './TypeFrame.vue'
