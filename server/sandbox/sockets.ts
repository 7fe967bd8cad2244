import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'

/** Lets a connection break without ending the server, as an error does that nobody listens to. */
export const mayBreak = (socket: Duplex | WebSocket) => void socket.on('error', () => {})

/** Hands on what a device says. Whoever sends nonsense is cut off, and nobody else notices. */
export function listen(socket: WebSocket, take: (text: string) => void) {
  mayBreak(socket)
  socket.on('message', (text) => {
    try {
      take(String(text))
    } catch (error) {
      console.warn('sandbox: a message that can’t be read:', error instanceof Error ? error.message : error)
      socket.terminate()
    }
  })
}
