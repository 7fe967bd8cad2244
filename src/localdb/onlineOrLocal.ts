import { isRefusal } from '@/changes'
import { device } from '@/platform'
import type { TableName } from './schema'
import { selectInformation } from './SQlite'

/** How long a count waits for the back end if the device has the data itself (ms). */
export const shortPatience = 5000

/** Whether a table was ever downloaded to this device. If not, it only contains records that were stored by scans. */
export const isDownloaded = async (tableName: TableName) =>
  (await selectInformation('record', { tableName })).length > 0

/**
 * Loads data that a count needs and that the device may have as well. Reception is often bad in a cellar, so if the
 * back end doesn't answer, the device's own data is used, unless it is missing or incomplete.
 */
export async function onlineOrLocal<T>(
  loadOnline: () => Promise<T>,
  loadFromDevice: () => Promise<T>,
  isWhole: (data: T) => boolean | Promise<boolean>,
): Promise<T> {
  if (!device.online) return loadFromDevice()
  const request = loadOnline()
  const isSilent = request.then(
    () => false,
    (error) => !isRefusal(error),
  )
  const isLate = new Promise<boolean>((resolve) => setTimeout(() => resolve(true), shortPatience))
  if (!(await Promise.race([isSilent, isLate]))) return request
  const deviceData = await loadFromDevice()
  return (await isWhole(deviceData)) ? deviceData : request
}
