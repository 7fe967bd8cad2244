/** The device's own SQLite: master data and counts, for counting stock without a network. */
export { batchesOnDevice, type DeviceBatch } from './batches'
export { askToKeepData, closeSQL, timesClosed, isOpen, openSqlite, mainFile, countRisk, run, store } from './connection'
export { countedScans, noteScans, type CountedScan } from './countedScans'
export { DbError, type Statement } from './drivers/driver'
export { reportResult, runDiagnose, type Diagnosis, type TableCount } from './invDbDiagnose'
export { buildDiagnostic, errMsg, postInvLog, reportDbError, reportInvLog, type InvLogEntry } from './invLog'
export { currentVersionCode } from './kept'
export { checkDbByVersion, copyData, createOrOpenTable, dropTable, ensureTable } from './migration'
export { isDownloaded, onlineOrLocal, shortPatience } from './onlineOrLocal'
export { forgetTags } from './rfidTags'
export {
  repairDb,
  salvageDb,
  uploadSalvage,
  type CopyFacts,
  type Loss,
  type Salvage,
  type UploadedSalvage,
} from './salvageCopy'
export { qtyColumnOf, scanWork, type ScanWork } from './schema'
export { schemaOf, tableSchemas, type Column, type Row, type TableName } from './schema'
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
  columnsOf,
  completeRow,
  createTable,
  equality,
  insert,
  insertAll,
  insertComplete,
  quoted,
  remove,
  update,
  type SetItem,
  type Sets,
  type SqlCondition,
  type Values,
  type Where,
} from './statements'
