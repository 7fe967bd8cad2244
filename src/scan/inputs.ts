import { events, onNativeEvent, plugin, toast } from '@/platform'
import { listen, receive, takesCodes } from './receivers'
import { keptDeviceId } from './kept'

/** Android's broadcasts, passed on by the native shell. */
interface BroadcastReceiver {
  register(action: string, receive: (extras: Record<string, string>) => void): void
}

/** A native shell may offer only some of these. */
export interface DeviceInfoModule {
  getAndroidId?(answer: (device: { AndroidID: string }) => void): void
  startScan?(...settings: number[]): void
}

let lastBroadcast = { code: '', at: -Infinity }

/**
 * A device may broadcast one scan twice at once, so the second broadcast is dropped here. If a user scans the same
 * piece twice, `antiRepeatWindow` of `useScanner` applies.
 */
function queryCode(code: string) {
  const at = performance.now()
  if (code === lastBroadcast.code && at - lastBroadcast.at < 150) return
  lastBroadcast = { code, at }
  events.emit('scancode', { code })
  receive(code, 'PDA_BROADCAST')
}

/** Opens the inputs that don't belong to a page. Once, when the app starts: a hidden page must not close them. */
export function startScanInputs() {
  listen()
  plugin<BroadcastReceiver>('BroadcastReceiver')?.register('com.android.server.scannerservice.broadcast', (extras) =>
    queryCode(extras.scannerdata),
  )
  onNativeEvent<{ code: string }>('NativeScanEvent', (scan) => {
    events.emit('NativeScanEvent', { ...scan, code: scan.code.trim() })
    receive(scan.code, 'NATIVE_EVENT')
    // Shows the code only if a page receives it. Otherwise `receive` has already shown a message.
    if (takesCodes()) toast(scan.code)
  })
}

/** The scan icon of a page: starts the device's own scan service, or calls `otherwise` where there is none. */
export function initNativeScan(otherwise?: () => unknown) {
  const device = plugin<DeviceInfoModule>('DeviceInfoModule')
  if (!device?.startScan) return otherwise?.()
  device.getAndroidId?.(({ AndroidID }) => keptDeviceId.set(AndroidID))
  device.startScan(2, 2, 2000, 1)
}
