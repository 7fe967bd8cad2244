import { oneByOne } from '@/common/oneByOne'

export interface Statement {
  sql: string
  /** The values for the question marks, always as texts, since the column decides in which type they are stored. */
  values?: string[]
}

export type Cells = Record<string, string | number | null>

/**
 * The SQLite of a device. Files are named by their path in the app's private folder ("_doc/inv.db").
 * A native shell offers exactly these functions as its plug-in "SQLite".
 */
export interface Driver {
  /**
   * Runs the statements in order up to the first that fails, and returns the rows of each.
   * `together`: all of them or none. A closed database is opened first, and created when there is none.
   */
  run(file: string, statements: Statement[], together?: boolean): Promise<Cells[][]>
  close(file: string): Promise<void>
  /** In bytes, or -1 without the file. */
  size(file: string): Promise<number>
  read(file: string): Promise<ArrayBuffer>
  remove(file: string): Promise<void>
  /** Moves a closed database together with its journals. */
  move(from: string, to: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** The file's name within SQL. */
  path(file: string): Promise<string>
  /**
   * Whether stored data will outlive the app. A browser with a full disk deletes the files of an open database, and the
   * database continues to use them without noticing. This call writes them again if there is space.
   */
  keep?(): Promise<boolean>
}

/** The meaning of an error for the user; "failed" is any other error of SQLite. */
export type Reason = 'unsupported' | 'elsewhere' | 'full' | 'damaged' | 'failed'

const words: Record<Exclude<Reason, 'failed'>, string> = {
  unsupported: '此设备不支持离线数据，请升级系统或浏览器后使用离线盘点',
  elsewhere: '本地数据库正被另一个窗口使用，请关闭其他窗口后重试',
  full: '设备存储空间不足，数据未保存，请清理空间后重试',
  damaged: '本地数据库已损坏，请联系技术支持',
}

export class DbError extends Error {
  constructor(
    readonly code: Reason,
    /** SQLite's own message. */
    readonly details = '',
  ) {
    const said = code === 'failed' ? details : words[code]
    super(code === 'damaged' ? `${said}（${details}）` : said)
  }
}

const calls = ['run', 'close', 'size', 'read', 'remove', 'move', 'copy', 'path', 'keep'] as const
export type Call = (typeof calls)[number]

/** A driver that passes all calls through one function. */
export const driverFrom = (ask: (call: Call, args: unknown[]) => Promise<unknown>) =>
  Object.fromEntries(calls.map((call) => [call, (...args: unknown[]) => ask(call, args)])) as unknown as Driver

export const callDriver = (driver: Driver, call: Call, args: unknown[]) =>
  (driver[call] as (...args: unknown[]) => Promise<unknown>)(...args)

/** Passes calls on one after the other, so that nothing happens between the statements of one call. */
export function queuedDriver(driver: Driver): Driver {
  const next = oneByOne()
  return driverFrom((call, args) => next(() => callDriver(driver, call, args)))
}
