/**
 * Writes off a customer's code, which can be used once: an activity's code, or a coupon. Three sub-apps do this, each
 * with its own `CodeService`. Their pages are the frames in this folder.
 */
export { activeType, allowedVerifications, eventRegistration, noteActivities } from './activities'
export * from './assumed'
export { isOpenAt, statusText, type CodeAnswer, type CodeService, type Found } from './codeService'
export { recordsOf } from './records'
export type { Way } from './TypeFrame.vue'
