import type { WebSocket } from 'ws'
import { posPrinterModule } from './posPrinter'
import type { Printers } from './printers'

export { makePrinters, type Condition, type Printers } from './printers'

interface Call {
  /** Who waits for an answer. */
  id?: number
  plugin: string
  method: string
  args: unknown[]
}

type Plugin = Record<string, (...args: unknown[]) => unknown>

/** Serves the plug-ins of one device that runs the app. What it calls, and nothing else, decides what is on the paper. */
export function servePlugins(socket: WebSocket, printers: Printers) {
  const say = (message: object) => socket.send(JSON.stringify(message))
  const plugins = { PosPrinterModule: posPrinterModule(printers) } as unknown as Record<string, Plugin>

  /** Functions and bytes can't travel as they are. */
  function received(value: unknown) {
    const { callback, bytes } = (value ?? {}) as { callback?: number; bytes?: number[] }
    if (callback) return (...values: unknown[]) => say({ id: callback, values })
    return bytes ? Uint8Array.from(bytes) : value
  }
  async function run({ id, plugin, method, args }: Call) {
    try {
      const answer = await plugins[plugin][method](...args.map(received))
      if (id) say({ id, values: [answer] })
    } catch (error) {
      if (id) say({ id, error })
      else console.warn(`${plugin}.${method}:`, (error as Error).message)
    }
  }
  socket.on('message', (text) => {
    for (const call of JSON.parse(String(text)) as Call[]) void run(call)
  })
}
