import { plugin } from '@/platform'
import type { DeviceInfoModule } from './inputs'
import { keptDeviceId } from './kept'

const createId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')

/** The id by which the back end knows this device: the native shell's, or one that is created once and stored. */
export async function deviceId() {
  const known = keptDeviceId.get()
  if (known) return known
  const shell = plugin<DeviceInfoModule>('DeviceInfoModule')
  const nativeId =
    shell?.getAndroidId &&
    (await new Promise<string>((resolve) => shell.getAndroidId!(({ AndroidID }) => resolve(AndroidID))))
  const id = nativeId || createId()
  keptDeviceId.set(id)
  return id
}
