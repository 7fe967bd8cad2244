/** Record pages whose rows are data: see README.md. */
export { default as AreaField } from './AreaField.vue'
export { getListByAdAreaId, type Option } from './areas'
export { default as RecordPage } from './RecordPage.vue'
export { default as RecordRows } from './RecordRows.vue'
export { faultsOf, missingRows, type Area, type Choice, type Fault, type RecordRow } from './rows'
export { useRecordTexts } from './texts'
export { useRecordCopy, useRecordForm, type RecordForm } from './useRecordForm'
