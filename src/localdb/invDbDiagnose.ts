import { deviceTime } from '@/common'
import { kept } from '@/store'
import { closeSQL, connect, mainFile } from './connection'
import { checkOf, query, sqliteMessage, tablesOf, within } from './files'
import { describeDevice, describeVersion, logTime, postInvLog } from './invLog'
import { quoted } from './statements'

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

async function countTable(file: string, table: string, billCode: string): Promise<TableCount> {
  const item: TableCount = { table, count: null, countByBill: null, error: null }
  const count = async (where = '', values?: string[]) =>
    Number((await query(file, `SELECT count(*) AS n FROM ${quoted(table)}${where}`, values))[0].n)
  try {
    item.count = await count()
  } catch (error) {
    return { ...item, error: sqliteMessage(error) }
  }
  if (billCode && /^stocktaking/i.test(table)) {
    await count(' WHERE billCode = ?', [billCode]).then(
      (found) => (item.countByBill = found),
      (error) => (item.error = `按单号查: ${sqliteMessage(error)}`),
    )
  }
  return item
}

/** The tables that are needed for counting come first. */
export async function countTables(file: string, tables: string[], billCode: string, first: string[]) {
  const ordered = [...first.filter((name) => tables.includes(name)), ...tables.filter((name) => !first.includes(name))]
  const counts: TableCount[] = []
  for (const table of ordered) counts.push(await countTable(file, table, billCode))
  return counts
}

export const stocktakingTables = [
  'stocktaking',
  'stocktakingDetail',
  'stocktakingZoneRecord',
  'stocktakingSubmitRecord',
]

/** Examines the local database. Errors are part of the result. */
export async function runDiagnose(billCode = ''): Promise<Diagnosis> {
  const user = kept.USER_INFO.get()
  const diagnosis: Diagnosis = {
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
    return { ...diagnosis, openError: sqliteMessage(error) }
  }
  try {
    diagnosis.tables = await tablesOf(mainFile).catch((error) => void (diagnosis.tablesError = sqliteMessage(error)))
    diagnosis.integrity = await checkOf(mainFile)
      .then((rows) => rows.slice(0, 30))
      .catch((error) => void (diagnosis.integrityError = sqliteMessage(error)))
    diagnosis.counts = await countTables(mainFile, diagnosis.tables ?? [], billCode, [...stocktakingTables, 'record'])
    return diagnosis
  } finally {
    await closeSQL().catch(() => {})
  }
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
