import type { WebSocket } from 'ws'
import { listen } from '../sockets'
import { bluetoothPlugin } from './bluetooth'
import { csnPrinter, lcPrinter, padPrinter } from './builtIn'
import { posPrinterModule } from './posPrinter'
import type { Printers } from './printers'

export { makePrinters, type Condition, type Printers } from './printers'

interface Call {
  /** Identifies the call that waits for an answer. */
  id?: number
  plugin: string
  method: string
  args: unknown[]
}

type Plugin = Record<string, (...args: unknown[]) => unknown>

/** Serves the plug-ins of one device that runs the app. Only the app's calls decide what is printed. */
export function servePlugins(socket: WebSocket, printers: Printers) {
  const say = (message: object) => socket.send(JSON.stringify(message))
  const plugins = {
    PosPrinterModule: posPrinterModule(printers),
    Bluetooth: bluetoothPlugin(printers),
    CSNPrinterModule: csnPrinter(printers.get('allInOne')!),
    PadPrinterModule: padPrinter(printers.get('pad')!),
    LcPrinter: lcPrinter(printers.get('handheld')!, (detail) => say({ event: 'onPrintCallback', detail })),
  } as unknown as Record<string, Plugin>

  /** Functions and bytes can't be sent as JSON, so they arrive in another form. */
  function revive(value: unknown) {
    const { callback, bytes } = (value ?? {}) as { callback?: number; bytes?: number[] }
    if (callback) return (...values: unknown[]) => say({ id: callback, values })
    return bytes ? Uint8Array.from(bytes) : value
  }
  async function run(plugin: string, method: string, args: unknown[], id?: number) {
    try {
      const answer = await plugins[plugin][method](...args.map(revive))
      if (id) say({ id, values: [answer] })
    } catch (error) {
      if (id) say({ id, error })
      else console.warn(`${plugin}.${method}:`, (error as Error).message)
    }
  }
  // The app was closed, perhaps in the middle of a receipt.
  socket.on('close', () => void plugins.Bluetooth.close())
  listen(socket, (text) => {
    for (const { id, plugin, method, args } of JSON.parse(text) as Call[]) void run(plugin, method, args, id)
  })
}
