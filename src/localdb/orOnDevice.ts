import { isRefusal } from '@/changes'
import { device } from '@/platform'
import type { TableName } from './schema'
import { selectInformation } from './SQlite'

/** Whoever counts from the device's own data waits no longer (ms). */
export const shortPatience = 5000

/** Whether a table was ever downloaded to this device. Without that it holds only what was kept from scans. */
export const isDownloaded = async (tableName: TableName) =>
  (await selectInformation('record', { tableName })).length > 0

/**
 * What a count needs, and its device may have as well. In a cellar the reception is often bad: where the back end is silent, the
 * device answers, unless it knows nothing either, or only a part.
 */
export async function orOnDevice<T>(
  ask: () => Promise<T>,
  own: () => Promise<T>,
  isWhole: (found: T) => boolean | Promise<boolean>,
): Promise<T> {
  if (!device.online) return own()
  const asked = ask()
  const isSilent = asked.then(
    () => false,
    (error) => !isRefusal(error),
  )
  const isLate = new Promise<boolean>((resolve) => setTimeout(() => resolve(true), shortPatience))
  if (!(await Promise.race([isSilent, isLate]))) return asked
  const found = await own()
  return (await isWhole(found)) ? found : asked
}
