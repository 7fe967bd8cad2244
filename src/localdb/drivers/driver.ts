export interface Statement {
  sql: string
  /** Bound to the question marks, always as texts: the column decides what is stored. */
  values?: string[]
}

export type Cells = Record<string, string | number | null>

/**
 * SQLite as a device offers it. Files are named by their path in the app's private folder ("_doc/inv.db").
 * A native shell offers exactly this as its plug-in "SQLite".
 */
export interface Driver {
  /**
   * Runs the statements one after the other up to the first that fails, and gives each one's rows.
   * `together`: all of them or none. A closed database is opened first, and made when there is none.
   */
  run(file: string, statements: Statement[], together?: boolean): Promise<Cells[][]>
  close(file: string): Promise<void>
  /** Bytes, or -1 without the file. */
  size(file: string): Promise<number>
  read(file: string): Promise<ArrayBuffer>
  remove(file: string): Promise<void>
  /** Moves a closed database with the journals that belong to it. */
  move(from: string, to: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** The file's name within SQL. */
  path(file: string): Promise<string>
  /**
   * Whether what is stored will outlive the app. A browser whose disk is full deletes the files under an open database,
   * which goes on in them unawares: they are written anew, where there is room.
   */
  keep?(): Promise<boolean>
}

/** What a failure means for the user; "failed" covers whatever SQLite says. */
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
    /** SQLite's own words. */
    readonly details = '',
  ) {
    const said = code === 'failed' ? details : words[code]
    super(code === 'damaged' ? `${said}（${details}）` : said)
  }
}

const calls = ['run', 'close', 'size', 'read', 'remove', 'move', 'copy', 'path', 'keep'] as const
export type Call = (typeof calls)[number]

/** A driver all of whose calls go one way. */
export const driverFrom = (ask: (call: Call, args: unknown[]) => Promise<unknown>) =>
  Object.fromEntries(calls.map((call) => [call, (...args: unknown[]) => ask(call, args)])) as unknown as Driver

export const callOf = (driver: Driver, call: Call, args: unknown[]) =>
  (driver[call] as (...args: unknown[]) => Promise<unknown>)(...args)

/** Lets one call after the other reach the driver, so that nothing comes between the statements of one. */
export function inTurn(driver: Driver): Driver {
  let last: Promise<unknown> = Promise.resolve()
  return driverFrom((call, args) => {
    const next = last.then(() => callOf(driver, call, args))
    last = next.catch(() => {})
    return next
  })
}
