import { stored } from '@/platform'
import type { RfidConfig, RfidRow } from './keys'

const device = { in: 'local', until: 'removed' } as const
const ofChain = { in: 'large', until: 'removed' } as const
const handed = { in: 'session', until: 'signOut' } as const

export const rfidConfig = stored<RfidConfig>('rfidConfig', handed)
export const rfidResult = stored<RfidRow[]>('rfidResult', handed)
/** The RFID page has changed the local lines of a stocktaking order. */
export const rfidFlag = stored<boolean>('rfidFlag', handed)
/** The device's Android id. */
export const keptDeviceId = stored<string>('deviceId', device)
/** The warehouse in which users without a shop scan: set for the device, not for the user, and for each chain that it serves. */
export const defaultWarehouse = {
  id: stored<string>('SCAN_DEFAULT_WAREHOUSE_ID', ofChain),
  name: stored<string>('SCAN_DEFAULT_WAREHOUSE_NAME', ofChain),
}
