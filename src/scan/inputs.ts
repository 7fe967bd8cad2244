import { events, onNativeEvent, plugin, toast } from '@/platform'
import { listen, receive } from './hub'
import { keptDeviceId } from './kept'

/** Android's broadcasts, as the native shell hands them on. */
interface BroadcastReceiver {
  register(action: string, receive: (extras: Record<string, string>) => void): void
}

/** A shell may offer a part of it. */
export interface DeviceInfoModule {
  getAndroidId?(answer: (device: { AndroidID: string }) => void): void
  startScan?(...settings: number[]): void
}

let lastBroadcast = { code: '', at: -Infinity }

/** Some engines send each code twice; different codes may well come together. */
function queryCode(code: string) {
  const at = performance.now()
  if (code === lastBroadcast.code && at - lastBroadcast.at < 150) return
  lastBroadcast = { code, at }
  events.emit('scancode', { code })
  receive(code, 'PDA_BROADCAST')
}

/** Opens the inputs that don't belong to a page. Once, for the app's life: a hidden page must not end them. */
export function startScanInputs() {
  listen()
  plugin<BroadcastReceiver>('BroadcastReceiver')?.register('com.android.server.scannerservice.broadcast', (extras) =>
    queryCode(extras.scannerdata),
  )
  onNativeEvent<{ code: string }>('NativeScanEvent', (scan) => {
    events.emit('NativeScanEvent', { ...scan, code: scan.code.trim() })
    receive(scan.code, 'NATIVE_EVENT')
    toast(scan.code)
  })
}

/** The scan icon of a page: starts the device's own scan service, or does something else where there is none. */
export function initNativeScan(otherwise?: () => unknown) {
  const device = plugin<DeviceInfoModule>('DeviceInfoModule')
  if (!device?.startScan) return otherwise?.()
  device.getAndroidId?.(({ AndroidID }) => keptDeviceId.set(AndroidID))
  device.startScan(2, 2, 2000, 1)
}
