import { bluetooth, toast, type Bluetooth, type BluetoothFault } from '@/platform'
import { state } from '@/store'
import { keptPrinters } from '../../kept'
import type { BluetoothKind } from '../../keys'
import { inTurn } from '../../queue/turns'

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
const timedOut = 10_012
/**
 * Whether the error means that the printer didn't answer. The data may have arrived all the same, and the next piece
 * would get no answer either.
 */
export const isSilence = (fault: unknown) => (fault as BluetoothFault | undefined)?.errCode === timedOut

/** Rejects if there is no answer within `ms`: some devices never answer, and the next paper must not wait for them. */
function within<T>(ms: number, answer: Promise<T>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>(
    (_answer, fail) => (timer = setTimeout(() => fail({ errCode: timedOut } satisfies BluetoothFault), ms)),
  )
  return Promise.race([answer, late]).finally(() => clearTimeout(timer))
}

export type Write = (bytes: Uint8Array) => Promise<void>

/** Opens the Bluetooth adapter and returns it. */
export async function openBluetooth(): Promise<Bluetooth> {
  const radio = bluetooth()
  if (!radio) throw new Error('本设备不能连接蓝牙打印机')
  try {
    await within(5000, radio.open())
  } catch {
    throw new Error('初始化蓝牙模块失败,请检查是否打开蓝牙功能')
  }
  return radio
}

/**
 * Connects a printer. If it is out of reach, the user is told at once, so that they can switch it on, and the app tries
 * again. Any other error is final.
 */
async function connect(radio: Bluetooth, deviceId: string, attempts: number): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await within(11_000, radio.connect(deviceId, 10_000))
    } catch (fault) {
      if (!isSilence(fault) || attempt >= attempts) throw fault
      if (attempt === 1) toast('蓝牙打印机没有连接上，请确认它已开机并在附近。仍在重试…', { duration: 10_000 })
    }
  }
}

/** Finds the characteristic that takes the printer's data: the last writable one of the first service that has any. */
async function findEntrance(radio: Bluetooth, deviceId: string, knownServiceId?: string) {
  // Printers need a moment before they name their services, and some a few seconds.
  let services: string[] = []
  for (let tries = 0; tries < 4 && !services.length; tries++) {
    await pause(1000)
    services = await within(5000, radio.services(deviceId))
  }
  for (const serviceId of services.sort(
    (one, other) => Number(other === knownServiceId) - Number(one === knownServiceId),
  )) {
    const writeId = (await within(5000, radio.writable(deviceId, serviceId))).at(-1)
    if (writeId) return { serviceId, writeId }
  }
  throw new Error('这个蓝牙设备不是打印机')
}

/**
 * Connects a printer, if it isn't connected, and remembers it for its kind of paper. Returns the function that writes
 * to it.
 */
export async function connectPrinter(
  radio: Bluetooth,
  kind: BluetoothKind,
  deviceId: string,
  attempts = 1,
): Promise<Write> {
  const isConnected = (await within(5000, radio.connected())).includes(deviceId)
  if (!isConnected) await connect(radio, deviceId, attempts)
  // The stored ids only fit the printer that they came from.
  const keptPrinter = keptPrinters[kind]
  const isKnown = keptPrinter.deviceId.get() === deviceId
  const [serviceId, writeId] = isKnown ? [keptPrinter.serviceId.get(), keptPrinter.writeId.get()] : []
  const entrance =
    isConnected && serviceId && writeId ? { serviceId, writeId } : await findEntrance(radio, deviceId, serviceId)
  keptPrinter.deviceId.set(deviceId)
  keptPrinter.serviceId.set(entrance.serviceId)
  keptPrinter.writeId.set(entrance.writeId)
  return (bytes) => within(5000, radio.write(deviceId, entrance.serviceId, entrance.writeId, bytes))
}

interface Pace {
  /** Bytes in one write. */
  size: number
  /** The pause between two writes, in ms. */
  pause: number
}
const resends = 5

/** Writes piece by piece, as fast as a small printer can follow. A piece that was refused is sent again a few times. */
export async function writeInChunks(write: Write, bytes: Uint8Array, pace: Pace) {
  for (let at = 0; at < bytes.length; at += pace.size) {
    if (at) await pause(pace.pause)
    const chunk = bytes.slice(at, at + pace.size)
    for (let resendsLeft = resends; ; resendsLeft--) {
      try {
        await write(chunk)
        break
      } catch (fault) {
        if (!resendsLeft || isSilence(fault)) throw fault
        await pause(30)
      }
    }
  }
}

async function disconnect(radio: Bluetooth, deviceId: string) {
  await within(5000, radio.disconnect(deviceId))
  await within(5000, radio.close())
}

/** Disconnects a printer, so that other tills can reach it. */
export const releasePrinter = (radio: Bluetooth, deviceId: string) =>
  disconnect(radio, deviceId).catch((fault) => console.warn('bluetooth', fault))

/**
 * Disconnects a printer, and forgets it. Throws if it can't be disconnected; the device still remembers the printer in
 * that case.
 */
export const dropPrinter = (kind: BluetoothKind) =>
  inTurn('Bluetooth', async () => {
    const deviceId = keptPrinters[kind].deviceId.get()
    if (deviceId) {
      const radio = await openBluetooth()
      if ((await within(5000, radio.connected())).includes(deviceId)) await disconnect(radio, deviceId)
    }
    for (const value of Object.values(keptPrinters[kind])) value.remove()
  })

/** The name of this device's printer of a kind; empty without one. */
export function nameOfPrinter(kind: BluetoothKind) {
  const { deviceId, deviceName } = keptPrinters[kind]
  const id = deviceId.get()
  if (!id) return ''
  // The till may have taken the printer from the settings, which also contain its name.
  const { printerCode, printerName } = state.getInfo ?? {}
  return deviceName.get() || (printerCode === id && printerName) || id
}

/** Tries the printer that the user has picked. The printer chosen before stays until the new one has answered. */
export const choosePrinter = (kind: BluetoothKind, deviceId: string) =>
  inTurn('Bluetooth', async () => {
    const radio = await openBluetooth()
    try {
      await connectPrinter(radio, kind, deviceId, 6)
    } catch (fault) {
      console.warn('bluetooth printer', fault)
      throw fault instanceof Error ? fault : new Error('连接蓝牙设备失败，请重试')
    } finally {
      await releasePrinter(radio, deviceId)
    }
  })
