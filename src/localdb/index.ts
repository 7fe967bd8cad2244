/** The device's own SQLite: master data and counts, for counting stock without a network. `LineWriter` stores scanned goods. */
export { batchesOnDevice, type DeviceBatch } from './batches'
export { askToKeep, closeSQL, holding, isOpen, openSqlite, mainFile, risk } from './connection'
export {
  buildDetailConditions,
  buildQtySetValues,
  buildStocktakingInsertItem,
  deleteDetail,
  differenceOf,
  ensureZoneRecord,
  findUniqueInOtherZones,
  insertDetail,
  parsePropertyDtos,
  setSubmitFlag,
  stringifyPropertyDtos,
  updateDetailQty,
  type LinePlace,
  type LineProperties,
  type ScanLine,
} from './dbService'
export { DbError } from './drivers/driver'
export {
  repairDb,
  reportResult,
  runDiagnose,
  salvageDb,
  uploadSalvage,
  type Diagnosis,
  type Salvage,
  type TableCount,
  type UploadedSalvage,
} from './invDbDiagnose'
export { buildDiagnostic, errMsg, postInvLog, reportDbError, reportInvLog, type InvLogEntry } from './invLog'
export { addLinesFromOffice, hasNewCounts, takeBooks } from './linesFromOffice'
export { currentVersionCode, scanFlag } from './kept'
export { LineWriter, type ChangeCause } from './LineWriter'
export { checkDbByVersion, copyData, createOrOpenTable, dropTable } from './migration'
export {
  changeOrderLines,
  hasLines,
  lineOfBarcode,
  linesAfter,
  linesOfSkus,
  pagesOfLines,
  zoneSums,
  zoneTotals,
  type LineChange,
  type ZoneSum,
  type ZoneTotal,
} from './orderLines'
export { countedPlaces, loweredSince, ownPieces, type CountedPlace } from './sentLines'
export {
  clearScanCounts,
  clearScanWork,
  noteScanJob,
  scanJobOf,
  scanLinesOf,
  scanSums,
  storeScanCounts,
  storeScanLines,
  type CodeRow,
  type CountChange,
  type CountedRow,
  type JobLine,
  type JobNote,
  type ScanSum,
} from './scanWork'
export { scanWork, type ScanWork } from './schema'
export { tableSchemas, type Column, type Row, type TableName } from './schema'
export {
  deleteInformation,
  executeSQL,
  findTable,
  insertSql,
  insertSqlBatch,
  isTableExist,
  modifyInformation,
  queryTotal,
  selectInformation,
  selectSQL,
} from './SQlite'
export {
  completeSubmission,
  findUnsendable,
  forgetCounts,
  forgetSubmission,
  isAsKept,
  keepSubmission,
  lastSubmission,
  linesOfSubmission,
  markTaken,
  type KeptSubmission,
  type SentLine,
} from './submission'
export type { SetItem, Sets, SqlCondition, Where } from './statements'
