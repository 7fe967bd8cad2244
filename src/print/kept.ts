import { stored } from '@/platform'
import type { BluetoothDevice } from '@/platform/bluetooth'
import type { BluetoothKind } from './keys'

const device = { in: 'local', until: 'removed' } as const

/** The Bluetooth printer of a kind, as the device remembers it: "posdeviceId". */
const remembered = (kind: BluetoothKind) => ({
  deviceId: stored<string>(`${kind}deviceId`, device),
  deviceName: stored<string>(`${kind}deviceName`, device),
  devicesList: stored<BluetoothDevice[]>(`${kind}devicesList`, device),
  serviceId: stored<string>(`${kind}serviceId`, device),
  writeId: stored<string>(`${kind}writeId`, device),
})
export const keptPrinters = {
  pos: remembered('pos'),
  barPrint: remembered('barPrint'),
  pricePrint: remembered('pricePrint'),
  printSET: remembered('printSET'),
}

/** The print service to which the next job goes. */
export const wsHostURI = stored<string>('wsHostURI', device)

/** The label printer in the network that answered last. */
export const sunmiWifiIp = stored<string>('sunmiWifiIp', device)
export const sunmiWifiConnected = stored<boolean>('sunmiWifiConnected', device)
