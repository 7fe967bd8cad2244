/**
 * What a customer shows is written off, once: an activity's code, or a coupon. Three sub-apps do it, and say in a
 * `CodeService` which service is asked; the frames here are their pages.
 */
export { activeType, eventRegistration, verificationTypes } from './activities'
export * from './assumed'
export { isOpenAt, statusText, type CodeAnswer, type CodeService, type Found } from './codeService'
export { recordsOf } from './records'
export type { Way } from './TypeFrame.vue'
