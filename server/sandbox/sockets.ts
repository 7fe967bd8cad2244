import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'

/** Keeps a broken connection from ending the server, as an unhandled error event would. */
export const ignoreErrors = (socket: Duplex | WebSocket) => void socket.on('error', () => {})

/** Passes on a device's messages. A device that sends nonsense is disconnected, and nobody else notices. */
export function listen(socket: WebSocket, onMessage: (text: string) => void) {
  ignoreErrors(socket)
  socket.on('message', (text) => {
    try {
      onMessage(String(text))
    } catch (error) {
      console.warn('sandbox: a message that can’t be read:', error instanceof Error ? error.message : error)
      socket.terminate()
    }
  })
}
