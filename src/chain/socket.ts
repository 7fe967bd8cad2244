import { socketAddress } from '@/api'
import { openSocket } from '@/platform'
import { addressOf } from './addresses'

/**
 * Receives the gateway's messages about one kind of document until it is closed. Connection errors aren't reported, because
 * the address contains the token, and callers can't rely on a message anyway.
 */
export function listenToChain<T>(group: string, take: (message: T) => void) {
  let socket: WebSocket
  try {
    socket = openSocket(socketAddress(`${addressOf('goods')}/link`, { group, isApp: 'true' }))
  } catch {
    return { close() {} }
  }
  socket.onopen = () => socket.send(JSON.stringify({ type: 'heartbeat' }))
  socket.onmessage = ({ data }) => {
    try {
      take(JSON.parse(data) as T)
    } catch {
      // Not a message for this app.
    }
  }
  return { close: () => socket.close() }
}
