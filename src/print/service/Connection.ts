import { openSocket } from '@/platform'

export interface ConnectionEvents {
  reply: (text: string) => void
  /** The PC takes its time to answer; false once it has, or is given up. */
  waiting: (still: boolean) => void
  /** A message was on its way when the connection broke. */
  lost: () => void
  /** The PC can't be reached; what waited for it is given up. */
  unreachable: () => void
}

const [isConnecting, isOpen] = [0, 1]
const openWithin = 10_000
const patience = 1000
/** A device that slept may hold a dead connection for a live one: an idle one is given back before. */
const idleAfter = 120_000

/** The way to one PC. It opens with the first message, and messages wait in order until it is open. */
export class Connection {
  private socket?: WebSocket
  private outbox: { text: string; sent?: () => void }[] = []
  private timer?: ReturnType<typeof setTimeout>
  private endWaiting = () => {}

  constructor(
    readonly address: string,
    private readonly events: ConnectionEvents,
  ) {}

  /** Sends a text; `sent` is called once it has left this device. */
  post(text: string, sent?: () => void) {
    this.outbox.push({ text, sent })
    if (this.socket?.readyState === isOpen) this.deliver(this.socket)
    else if (this.socket?.readyState !== isConnecting) this.open()
  }

  private open() {
    let socket: WebSocket
    try {
      socket = openSocket(this.address)
    } catch (error) {
      console.warn(`print service ${this.address}`, error)
      return this.end()
    }
    this.socket = socket
    this.closeAfter(openWithin)
    this.wait()
    socket.addEventListener('open', () => {
      this.endWaiting()
      this.deliver(socket)
    })
    socket.addEventListener('close', () => this.socket === socket && this.end())
    socket.addEventListener('message', (event) => {
      this.closeAfter(idleAfter)
      this.events.reply(String(event.data))
    })
  }

  /** Nobody likes to look at a screen on which nothing happens. */
  private wait() {
    let isTold = false
    const timer = setTimeout(() => {
      isTold = true
      this.events.waiting(true)
    }, patience)
    this.endWaiting = () => {
      clearTimeout(timer)
      if (isTold) this.events.waiting(false)
      isTold = false
    }
  }

  private deliver(socket: WebSocket) {
    this.closeAfter(idleAfter)
    for (const { text, sent } of this.outbox.splice(0)) {
      socket.send(text)
      void this.follow(socket, sent)
    }
  }

  /** A message has gone out once nothing of it waits in the socket. */
  private async follow(socket: WebSocket, sent?: () => void) {
    while (socket.readyState === isOpen && socket.bufferedAmount) await new Promise((resolve) => setTimeout(resolve, 50))
    if (socket.bufferedAmount) this.events.lost()
    else sent?.()
  }

  private closeAfter(time: number) {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.end(), time)
  }

  private end() {
    clearTimeout(this.timer)
    this.endWaiting()
    const { socket } = this
    this.socket = undefined
    socket?.close()
    if (this.outbox.splice(0).length) this.events.unreachable()
  }
}
