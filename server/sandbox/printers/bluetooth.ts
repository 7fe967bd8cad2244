import type { Bluetooth, BluetoothFault } from '../../../src/platform/bluetooth'
import { cpclReader } from './cpcl'
import { escPosReader } from './escPos'
import type { Printer, Printers } from './printers'
import type { Roll } from './roll'

/** The first service only reports the battery level. */
const services = ['180f', 'ff00']
const fault = (errCode: number): BluetoothFault => ({ errCode })
const never = new Promise<never>(() => {})
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** The Bluetooth radio of one device. Two printers and a device without a name are in reach. */
export function bluetoothPlugin(printers: Printers): Bluetooth {
  const nearbyPrinters = [...printers.values()].filter(({ id }) => id.startsWith('BT'))
  const links = new Map<string, { printer: Printer; roll?: Roll; read: (bytes: Uint8Array) => void }>()
  let isOpen = false
  let searchTimer: ReturnType<typeof setInterval> | undefined

  function link(printer: Printer) {
    if (printer.label) return { printer, read: cpclReader(printer.newRoll, (roll) => printer.out(roll)) }
    const roll = printer.newRoll()
    return { printer, roll, read: escPosReader(roll) }
  }
  function unlink(deviceId: string) {
    const { printer, roll } = links.get(deviceId) ?? {}
    if (roll) printer!.out(roll)
    links.delete(deviceId)
  }
  const requireLink = (deviceId: string) => {
    const found = links.get(deviceId)
    if (!found) throw fault(10_006)
    return found
  }
  return {
    async open() {
      isOpen = true
    },
    async close() {
      isOpen = false
      for (const deviceId of links.keys()) unlink(deviceId)
    },
    async search(onFound) {
      if (!isOpen) throw fault(10_000)
      clearInterval(searchTimer)
      searchTimer = setInterval(() => {
        onFound({ deviceId: 'BT:00', name: '' })
        for (const { id: deviceId, name, condition } of nearbyPrinters)
          if (condition !== 'off') onFound({ deviceId, name })
      }, 400)
    },
    async stopSearch() {
      clearInterval(searchTimer)
    },
    connected: async () => [...links.keys()],
    async connect(deviceId, timeout) {
      const printer = nearbyPrinters.find(({ id }) => id === deviceId)
      if (printer?.condition === 'silent') return never
      if (!printer || printer.condition === 'off') {
        await wait(timeout)
        throw fault(10_012)
      }
      links.set(deviceId, link(printer))
    },
    disconnect: async (deviceId) => unlink(deviceId),
    async services(deviceId) {
      requireLink(deviceId)
      return services
    },
    writable: async (_deviceId, serviceId) => (serviceId === services[1] ? ['ff01', 'ff02'] : []),
    async write(deviceId, serviceId, characteristicId, bytes) {
      const { printer, read } = requireLink(deviceId)
      if (printer.condition === 'silent') return never
      // The printer is out of paper or out of reach, or got too many bytes at once.
      if (!printer.isReady || bytes.length > 20 || serviceId !== services[1] || characteristicId !== 'ff02')
        throw fault(10_008)
      read(bytes)
    },
  }
}
