import { socketAddress } from '@/api'
import { openSocket } from '@/platform'
import { addressOf } from './addresses'

/**
 * Hears what the gateway has to say about one kind of documents until it is closed. What goes wrong with the connection
 * is kept to itself: its address holds the token, and whoever listens can't rely on an answer anyway.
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
      // No message for us.
    }
  }
  return { close: () => socket.close() }
}
