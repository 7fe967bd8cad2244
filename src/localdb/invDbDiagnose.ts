import { upload } from '@/api'
import { deviceTime } from '@/common'
import { kept } from '@/store'
import { closeSQL, connect, mainFile } from './connection'
import { DbError, type Cells } from './drivers/driver'
import { describeDevice, describeVersion, errMsg, logTime, postInvLog } from './invLog'
import { copyReadable } from './salvage'
import { quoted } from './statements'

/** Named like the database, so that no other group repairs its own with it. */
const besideMain = (name: string) => mainFile.replace(/\.db$/, `_${name}.db`)
const salvageFile = () => besideMain('salvage')

export interface TableCount {
  table: string
  /** null when the table can't be read. */
  count: number | null
  countByBill: number | null
  error: string | null
}

export interface Diagnosis {
  time: string
  billCode: string
  device?: string
  appVersion?: string
  versionCode?: string
  user?: { id: number; userName: string; ouId: number; groupId: number }
  /** In bytes; -1 without the file, -2 when it can't be measured, -3 after a time-out. */
  dbFileSize: number
  openError?: string
  tables?: string[]
  tablesError?: string
  integrity?: string[]
  integrityError?: string
  counts?: TableCount[]
}

export interface Salvage {
  /** "ok", or why only the readable rows could be copied. */
  vacuum: string
  counts?: TableCount[]
  verifyError?: string
  salvagePath: string
}

export interface UploadedSalvage {
  fileName: string
  fileUrl: string
  fileSize: number
}

export interface Repair {
  salvageTables: number
  backup: string
  restored: true
}

const query = async (file: string, sql: string, values?: string[]): Promise<Cells[]> =>
  (await (await connect()).run(file, [{ sql, values }]))[0]

const within = <T>(ms: number, work: Promise<T>, otherwise: T) =>
  Promise.race([work, new Promise<T>((resolve) => setTimeout(resolve, ms, otherwise))])

/** SQLite's own message, which helps support more than a translated one. */
const reasonOf = (error: unknown) =>
  error instanceof DbError && error.code !== 'full' && error.details ? error.details : errMsg(error)

/** Adds the failed step to the error's message. */
async function step<T>(name: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    throw new Error(`${name}: ${reasonOf(error)}`, { cause: error })
  }
}

const tablesOf = async (file: string) =>
  (await query(file, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name")).map((row) =>
    String(row.name),
  )

const checkOf = async (file: string) =>
  (await query(file, 'PRAGMA integrity_check')).map((row) => String(row.integrity_check ?? JSON.stringify(row)))

async function countTable(file: string, table: string, billCode: string): Promise<TableCount> {
  const item: TableCount = { table, count: null, countByBill: null, error: null }
  const count = async (where = '', values?: string[]) =>
    Number((await query(file, `SELECT count(*) AS n FROM ${quoted(table)}${where}`, values))[0].n)
  try {
    item.count = await count()
  } catch (error) {
    return { ...item, error: reasonOf(error) }
  }
  if (billCode && /^stocktaking/i.test(table)) {
    await count(' WHERE billCode = ?', [billCode]).then(
      (found) => (item.countByBill = found),
      (error) => (item.error = `按单号查: ${reasonOf(error)}`),
    )
  }
  return item
}

/** The tables that are needed for counting come first. */
async function countTables(file: string, tables: string[], billCode: string, first: string[]) {
  const ordered = [...first.filter((name) => tables.includes(name)), ...tables.filter((name) => !first.includes(name))]
  const counts: TableCount[] = []
  for (const table of ordered) counts.push(await countTable(file, table, billCode))
  return counts
}

const stocktakingTables = ['stocktaking', 'stocktakingDetail', 'stocktakingZoneRecord', 'stocktakingSubmitRecord']

/** Examines the local database. Errors are part of the result. */
export async function runDiagnose(billCode = ''): Promise<Diagnosis> {
  const user = kept.USER_INFO.get()
  const found: Diagnosis = {
    time: deviceTime().toLocaleString(),
    billCode,
    device: describeDevice(),
    ...describeVersion(),
    ...(user && { user: { id: user.userId, userName: user.userName, ouId: user.ouId, groupId: user.groupId } }),
    dbFileSize: await within(
      5000,
      connect()
        .then((driver) => driver.size(mainFile))
        .catch(() => -2),
      -3,
    ),
  }
  try {
    await query(mainFile, 'SELECT name FROM sqlite_master LIMIT 1')
  } catch (error) {
    return { ...found, openError: reasonOf(error) }
  }
  try {
    found.tables = await tablesOf(mainFile).catch((error) => void (found.tablesError = reasonOf(error)))
    found.integrity = await checkOf(mainFile)
      .then((rows) => rows.slice(0, 30))
      .catch((error) => void (found.integrityError = reasonOf(error)))
    found.counts = await countTables(mainFile, found.tables ?? [], billCode, [...stocktakingTables, 'record'])
    return found
  } finally {
    await closeSQL().catch(() => {})
  }
}

/** Copies the database into the salvage file: all of it where SQLite can, else the rows that are still readable. */
async function fillSalvage(path: string): Promise<string> {
  const driver = await connect()
  const fault = await query(mainFile, 'VACUUM INTO ?', [path]).then(
    async () => (await checkOf(salvageFile())).find((row) => row !== 'ok'),
    (error) => {
      if ((error as DbError).code !== 'damaged') throw error
      return reasonOf(error)
    },
  )
  if (!fault) return 'ok'
  await driver.close(salvageFile())
  await driver.remove(salvageFile())
  await copyReadable(path)
  return fault
}

export async function salvageDb(billCode = ''): Promise<Salvage> {
  const driver = await connect()
  const path = await step('转换抢救库路径失败', () => driver.path(salvageFile()))
  await within(
    3000,
    driver
      .close(salvageFile())
      .then(() => driver.remove(salvageFile()))
      .catch(() => {}),
    undefined,
  )
  const vacuum = await step('VACUUM INTO 失败', () => fillSalvage(path)).finally(() => closeSQL().catch(() => {}))
  const salvage: Salvage = { vacuum, salvagePath: salvageFile() }
  try {
    salvage.counts = await countTables(salvageFile(), await tablesOf(salvageFile()), billCode, stocktakingTables)
  } catch (error) {
    salvage.verifyError = reasonOf(error)
  }
  await driver.close(salvageFile()).catch(() => {})
  return salvage
}

interface StoredFile {
  isSuccess: boolean
  sourceFileName: string
  fileKey: string
  fileSize: number
}

export async function uploadSalvage(): Promise<UploadedSalvage> {
  const driver = await connect()
  const fileName = `inv_salvage_${Date.now()}.db`
  const files = await step('上传失败', async () =>
    upload<StoredFile[]>('image', 'FileTransfer/Upload', new Blob([await driver.read(salvageFile())]), {
      name: fileName,
      fields: { fileName },
      quiet: true,
    }),
  )
  const stored = files.find((file) => file.isSuccess)
  if (!stored) throw new Error(`上传返回失败: ${JSON.stringify(files).slice(0, 200)}`)
  return { fileName: stored.sourceFileName, fileUrl: stored.fileKey, fileSize: stored.fileSize }
}

/** Sends results to the back end's log; returns whether they arrived. */
export async function reportResult(kind: string, payload: unknown, note = ''): Promise<boolean> {
  const contentTwo = JSON.stringify(payload)
  const content = `盘点本地数据库诊断-${kind}${note && `(${note})`}`
  try {
    await postInvLog([
      {
        apiKey1: 'invDbDiagnose',
        apiKey2: kind,
        content,
        remark: contentTwo.slice(0, 200),
        time: logTime(),
        contentTwo,
      },
    ])
    return true
  } catch (error) {
    console.error('诊断结果上报失败:', error)
    return false
  }
}

async function checkSalvage() {
  const driver = await connect()
  if ((await driver.size(salvageFile())) < 0) throw new Error('没有抢救库')
  const faults = await checkOf(salvageFile())
  if (faults.join() !== 'ok') throw new Error(`抢救库自身完整性检查未通过: ${faults.slice(0, 5).join(' | ')}`)
  const tables = await tablesOf(salvageFile())
  if (!tables.includes('stocktakingDetail')) throw new Error('抢救库缺少 stocktakingDetail 表, 不可用于替换')
  return tables.length
}

/** Replaces the database by the salvaged copy, and keeps the old file under another name. The app must be restarted afterwards. */
export async function repairDb(): Promise<Repair> {
  const driver = await connect()
  const salvageTables = await step('抢救库校验失败, 请先执行"抢救导出"', checkSalvage).finally(() =>
    driver.close(salvageFile()).catch(() => {}),
  )
  await closeSQL()
  const backup = besideMain(`corrupt_${Date.now()}`)
  await step('备份损坏库失败', () => driver.move(mainFile, backup))
  await step('替换主库失败, 已回滚', async () => {
    try {
      await driver.copy(salvageFile(), mainFile)
    } catch (error) {
      await driver.move(backup, mainFile)
      throw error
    }
  })
  return { salvageTables, backup, restored: true }
}
