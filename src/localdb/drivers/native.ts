import { callDriver, DbError, driverFrom, queuedDriver, type Driver } from './driver'

function asDbError(error: unknown) {
  const message = (error as { message?: string })?.message ?? String(error)
  if (/disk is full|SQLITE_FULL|ENOSPC/i.test(message)) return new DbError('full', message)
  return new DbError(/malformed|not a database/i.test(message) ? 'damaged' : 'failed', message)
}

/** The native shell's SQLite, with translated errors. Nothing deletes its files. */
export const nativeDriver = (shell: Driver): Driver => ({
  ...queuedDriver(
    driverFrom((call, args) => callDriver(shell, call, args).catch((error) => Promise.reject(asDbError(error)))),
  ),
  keep: undefined,
})
