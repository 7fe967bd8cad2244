/**
 * Record pages whose rows are data: a table says for each field what it is called, and when it is shown, required or
 * locked. `RecordRows` draws it, `missingRows` checks it. `pages/inv/billHeader` shows it in use.
 */
export { default as AreaField } from './AreaField.vue'
export { default as RecordRows } from './RecordRows.vue'
export { missingRows, type Area, type RecordRow } from './rows'
