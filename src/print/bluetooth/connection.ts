import { bluetooth, storage, type Bluetooth, type BluetoothFault } from '@/platform'
import type { BluetoothKind } from '../keys'

/** Another printer has other ways in. */
export function rememberPrinter(kind: BluetoothKind, deviceId: string) {
  if (storage.get(`${kind}deviceId`) !== deviceId) storage.remove(`${kind}serviceId`, `${kind}writeId`)
  storage.set(`${kind}deviceId`, deviceId)
}

export const forgetPrinter = (kind: BluetoothKind) =>
  storage.remove(`${kind}deviceId`, `${kind}deviceName`, `${kind}devicesList`, `${kind}serviceId`, `${kind}writeId`)

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
const timedOut = 10_012

/** Some devices never answer, and the next paper must not wait for them. */
function within<T>(ms: number, answer: Promise<T>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_answer, fail) => (timer = setTimeout(() => fail({ errCode: timedOut } satisfies BluetoothFault), ms)))
  return Promise.race([answer, late]).finally(() => clearTimeout(timer))
}

/** Bluetooth, switched on. */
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

/** A printer out of reach gets another chance; any other failure is final. */
async function connect(radio: Bluetooth, deviceId: string, attempts: number): Promise<void> {
  try {
    await within(11_000, radio.connect(deviceId, 10_000))
  } catch (fault) {
    if ((fault as BluetoothFault).errCode !== timedOut || attempts < 2) throw fault
    await connect(radio, deviceId, attempts - 1)
  }
}

export type Write = (bytes: Uint8Array) => Promise<void>

/** Finds where the printer takes its bytes: the last place of the first service that has one. */
async function findEntrance(radio: Bluetooth, kind: BluetoothKind, deviceId: string) {
  // Printers need a moment before they name their services.
  await pause(1000)
  const known = storage.get(`${kind}serviceId`)
  const services = await within(5000, radio.services(deviceId))
  for (const service of services.sort((one, other) => Number(other === known) - Number(one === known))) {
    const writeId = (await within(5000, radio.writable(deviceId, service))).at(-1)
    if (!writeId) continue
    storage.set(`${kind}serviceId`, service)
    storage.set(`${kind}writeId`, writeId)
    return
  }
  throw new Error('这个蓝牙设备不是打印机')
}

/** Connects the remembered printer of this kind, unless it is. Answers how to write to it. */
export async function connectPrinter(radio: Bluetooth, kind: BluetoothKind, attempts = 7): Promise<Write> {
  const deviceId = storage.get(`${kind}deviceId`)!
  const isConnected = (await within(5000, radio.connected())).includes(deviceId)
  if (!isConnected) await connect(radio, deviceId, attempts)
  if (!isConnected || !storage.get(`${kind}writeId`)) await findEntrance(radio, kind, deviceId)
  return (bytes) => within(5000, radio.write(deviceId, storage.get(`${kind}serviceId`)!, storage.get(`${kind}writeId`)!, bytes))
}

interface Pace {
  /** Bytes in one write. */
  size: number
  /** Between two writes, in ms. */
  pause: number
}
const resends = 5

/** Writes piece by piece, as fast as a small printer can follow. A piece that got lost is sent again a few times. */
export async function writeInChunks(write: Write, bytes: Uint8Array, pace: Pace) {
  for (let at = 0; at < bytes.length; at += pace.size) {
    if (at) await pause(pace.pause)
    const chunk = bytes.slice(at, at + pace.size)
    for (let left = resends; ; left--) {
      try {
        await write(chunk)
        break
      } catch (fault) {
        if (!left) throw fault
        await pause(30)
      }
    }
  }
}

let last: Promise<unknown> = Promise.resolve()

/** The device has one radio: whoever wants it waits until the one before has finished. */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const turn = last.then(work)
  last = turn.catch(() => {})
  return turn
}

/** Lets go of a printer, so that other tills can reach it. */
export async function releasePrinter(radio: Bluetooth, deviceId: string) {
  await within(5000, radio.disconnect(deviceId)).then(() => within(5000, radio.close())).catch((fault) => console.warn('bluetooth', fault))
}
