import { upload } from '@/api'
import { stored } from '@/platform'
import { closeSQL, connect, mainFile } from './connection'
import { countedLines, lackedBy } from './countedLines'
import type { Driver } from './drivers/driver'
import { checkOf, isDamaged, isWhole, query, sqliteMessage, tablesOf, within } from './files'
import { countTables, stocktakingTables, type TableCount } from './invDbDiagnose'
import { copyReadable } from './salvage'
import { noteSentSince } from './copySubmissions'

/*
 * A copy of the database for emergencies: it is made from the data that can still be read, sent to support, and used to
 * replace a damaged file. Counts that are in one file only are never replaced without asking.
 */

/** The path of a file with this group's name, so that no other group repairs its own database with it. */
const besideMain = (name: string) => mainFile.replace(/\.db$/, `_${name}.db`)
const salvageFile = () => besideMain('salvage')
/** A new copy has this name until it replaces the earlier copy. */
const newFile = () => besideMain('salvage_new')

/** When each copy was made, since the file itself doesn't tell. */
const salvagedAt = stored<Record<string, number>>('salvagedAt', { in: 'local', until: 'removed' })

export interface Salvage {
  /** "ok", or why only the readable rows could be copied. */
  vacuum: string
  counts?: TableCount[]
  verifyError?: string
  salvagePath: string
  /** The earlier copy was kept, since the new one had fewer counted lines. */
  isFormer?: true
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

/** Counted lines in a copy, and when it was made, where that is known. */
export interface CopyFacts {
  lines: number
  madeAt?: number
}

export interface Loss {
  /** Counted lines on the device. */
  lines: number
  copy: CopyFacts
  /** How many of the device's lines the copy lacks, and the other way round. */
  lost: number
  gained: number
  isDamaged: boolean
}

/** Adds the failed step to the error's message. */
async function step<T>(name: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    throw new Error(`${name}: ${sqliteMessage(error)}`, { cause: error })
  }
}

const closeQuietly = (driver: Driver, file: string) => driver.close(file).catch(() => {})

/** Finishes the replacement of an earlier copy, if a full disk or the end of the app has interrupted it. */
const finishReplacement = (driver: Driver) =>
  step('替换旧抢救库失败', async () => {
    if ((await driver.size(salvageFile())) < 0 && (await driver.size(newFile())) >= 0)
      await driver.move(newFile(), salvageFile())
  })

async function removeNew(driver: Driver) {
  await closeQuietly(driver, newFile())
  await driver.remove(newFile()).catch(() => {})
}

/** Copies the database: all of it where SQLite can, else the rows that are still readable. */
async function fillCopy(driver: Driver, path: string): Promise<string> {
  const fault = await query(mainFile, 'VACUUM INTO ?', [path]).then(
    async () => (await checkOf(newFile())).find((row) => row !== 'ok'),
    (error) => {
      if (!isDamaged(error)) throw error
      return sqliteMessage(error)
    },
  )
  if (!fault) return 'ok'
  await driver.close(newFile())
  await driver.remove(newFile())
  await copyReadable(path)
  return fault
}

/** Whether the copy from before has counted lines that a damaged database no longer has. */
async function isPoorer(vacuum: string, newLineCount: number, formerLineCount: number) {
  return newLineCount < formerLineCount && (vacuum !== 'ok' || !(await isWhole(mainFile)))
}

/**
 * Makes a new copy. The earlier copy stays until the new one is complete. If the database is damaged and the new copy
 * has fewer counted lines, `keepsFormer` asks the user whether to keep the earlier one.
 */
export async function salvageDb(
  billCode = '',
  keepsFormer: (made: CopyFacts, former: CopyFacts) => Promise<boolean> = async () => true,
): Promise<Salvage> {
  const driver = await connect()
  const path = await step('转换抢救库路径失败', () => driver.path(newFile()))
  await finishReplacement(driver)
  await within(3000, removeNew(driver), undefined)
  const salvage: Salvage = { vacuum: '', salvagePath: salvageFile() }
  let hasFormer = false
  try {
    salvage.vacuum = await step('VACUUM INTO 失败', () => fillCopy(driver, path))
    hasFormer = (await driver.size(salvageFile())) >= 0
    const [newLineCount, formerLineCount] = [
      (await countedLines(newFile())).size,
      hasFormer ? (await countedLines(salvageFile())).size : 0,
    ]
    const former = { lines: formerLineCount, madeAt: salvagedAt.get()?.[salvageFile()] }
    if (
      (await isPoorer(salvage.vacuum, newLineCount, formerLineCount)) &&
      (await keepsFormer({ lines: newLineCount }, former))
    )
      salvage.isFormer = true
  } catch (error) {
    await removeNew(driver)
    throw error
  } finally {
    await closeSQL().catch(() => {})
    for (const file of [newFile(), salvageFile()]) await closeQuietly(driver, file)
  }
  if (salvage.isFormer) await removeNew(driver)
  else {
    // The earlier copy is removed first, since there may be no room for three databases.
    if (hasFormer) await driver.remove(salvageFile())
    await finishReplacement(driver)
    salvagedAt.set({ ...salvagedAt.get(), [salvageFile()]: Date.now() })
  }
  try {
    salvage.counts = await countTables(salvageFile(), await tablesOf(salvageFile()), billCode, stocktakingTables)
  } catch (error) {
    salvage.verifyError = sqliteMessage(error)
  }
  await closeQuietly(driver, salvageFile())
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
  const files = await step('上传失败', async () => {
    await finishReplacement(driver)
    return upload<StoredFile[]>('image', 'FileTransfer/Upload', new Blob([await driver.read(salvageFile())]), {
      name: fileName,
      fields: { fileName },
      quiet: true,
      // With a progress callback there is no time limit as long as the upload moves on.
      progress: () => {},
    })
  })
  const kept = files.find((file) => file.isSuccess)
  if (!kept) throw new Error(`上传返回失败: ${JSON.stringify(files).slice(0, 200)}`)
  return { fileName: kept.sourceFileName, fileUrl: kept.fileKey, fileSize: kept.fileSize }
}

async function checkSalvage(driver: Driver) {
  await finishReplacement(driver)
  if ((await driver.size(salvageFile())) < 0) throw new Error('没有抢救库')
  const faults = await checkOf(salvageFile())
  if (faults.join() !== 'ok') throw new Error(`抢救库自身完整性检查未通过: ${faults.slice(0, 5).join(' | ')}`)
  const tables = await tablesOf(salvageFile())
  if (!tables.includes('stocktakingDetail')) throw new Error('抢救库缺少 stocktakingDetail 表, 不可用于替换')
  return tables.length
}

/** The counts that the device would lose with its database, if any. */
async function lossOf(): Promise<Loss | undefined> {
  const [ownLines, copiedLines] = [await countedLines(mainFile), await countedLines(salvageFile())]
  const lost = lackedBy(copiedLines, ownLines)
  if (!lost) return undefined
  return {
    lines: ownLines.size,
    copy: { lines: copiedLines.size, madeAt: salvagedAt.get()?.[salvageFile()] },
    lost,
    gained: lackedBy(ownLines, copiedLines),
    isDamaged: !(await isWhole(mainFile)),
  }
}

/**
 * Replaces the database by the salvaged copy, and keeps the old file under another name. The app must be restarted
 * afterwards. Counted lines that the copy lacks are only given up if `mayLose` allows it; otherwise nothing is changed,
 * and undefined is returned. A database that is intact and lacks nothing needs no repair.
 */
export async function repairDb(mayLose: (loss: Loss) => Promise<boolean>): Promise<Repair | undefined> {
  const driver = await connect()
  let salvageTables: number
  try {
    salvageTables = await step('抢救库校验失败, 请先执行"抢救导出"', () => checkSalvage(driver))
    const loss = await lossOf()
    if (loss && !loss.isDamaged && !loss.gained) throw new Error('主库完好，不需要修复')
    if (loss && !(await mayLose(loss))) return undefined
    await step('更新抢救库失败', () => noteSentSince(driver, mainFile, salvageFile()))
  } finally {
    await closeQuietly(driver, salvageFile())
    await closeSQL()
  }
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
