/** Record pages whose rows are data: see README.md. */
export { getListByAdAreaId, isUndivided, type Option } from './areas'
export { factsOfRows } from './facts'
export { phoneRow } from './phones'
export { gatherRow, gatherRows, ownFields, spreadRow } from './formFields'
export { default as RecordPage } from './RecordPage.vue'
export { default as RecordRows } from './RecordRows.vue'
export { faultsOf, missingRows, type Area, type Choice, type Fault, type FieldOf, type RecordRow } from './rows'
export { default as UnsavedWords } from './UnsavedWords.vue'
export { useRecordTexts } from './texts'
export {
  gatherProperties,
  getProperties,
  recordPick,
  valuePick,
  propertyRows,
  spreadProperties,
  yesOrNo,
  type PropertyDefinition,
} from './properties'
export { useRecord, type RecordKind } from './useRecord'
export { draftOfForm, useRecordCopy, useRecordForm, type RecordForm } from './useRecordForm'
