import { openSocket } from '@/platform'

export type ReturnHandler = (task: string, value: string | boolean) => void

export interface Message {
  /** The id of the job. The answer begins with it. */
  task: string
  text: string
  /** Called once the message has left this device. */
  sent?: () => void
  /** Called with the answer. Without this handler, no answer is expected. */
  answered?: ReturnHandler
}

export interface ConnectionEvents {
  reply: (text: string, onAnswer?: ReturnHandler) => void
  /** Called with true when connecting takes long, and with false once the PC is connected or the app gives up. */
  waiting: (isWaiting: boolean) => void
  /** A message was on its way when the connection broke. */
  lost: () => void
  /** The PC has received a message, but its answer won't arrive any more. */
  unanswered: () => void
  /** The PC can't be reached; all waiting messages are given up. */
  unreachable: () => void
}

const [isConnecting, isOpen] = [0, 1]
const openWithin = 10_000
const patience = 1000
const answerWithin = 15_000
/** After a device has slept, a dead connection may look alive, so an idle one is closed after this time (ms). */
const idleAfter = 120_000

/** The connection to one PC. It opens with the first message, and messages wait in order until it is open. */
export class Connection {
  private socket?: WebSocket
  private outbox: Message[] = []
  /** The handlers for answers that are still to come, by task, the oldest first. */
  private readonly expected = new Map<string, ReturnHandler>()
  /**
   * Whether the service answers with our task ids. If it does, an answer with an unknown id belongs to no waiting job.
   */
  private knowsTasks = false
  private timer?: ReturnType<typeof setTimeout>
  /**
   * The time at which this connection is to be closed. Timers stand still while the device sleeps, so the clock is
   * checked too.
   */
  private closesAt = Infinity
  private endWaiting = () => {}

  constructor(
    readonly address: string,
    private readonly events: ConnectionEvents,
  ) {}

  post(message: Message) {
    if (Date.now() > this.closesAt) this.end()
    this.outbox.push(message)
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
    this.beginWaiting()
    socket.addEventListener('open', () => {
      this.endWaiting()
      this.deliver(socket)
    })
    socket.addEventListener('close', () => this.socket === socket && this.end())
    socket.addEventListener('message', (event) => {
      const text = String(event.data)
      const handler = this.takeExpected(text)
      this.closeWhenSilent()
      this.events.reply(text, handler)
    })
  }

  /**
   * The handler for an answer. An error names no task, and some services number jobs in their own way, so both go to
   * the handler of the oldest job.
   */
  private takeExpected(text: string) {
    const [prefix] = text.split('=')
    this.knowsTasks ||= this.expected.has(prefix)
    const isOther = /^[^=]{0,29}=/.test(text) && !prefix.includes('BroadcastMS')
    const isOldest = prefix.includes('ErrorMS') || (isOther && !this.knowsTasks)
    const [task] = isOldest ? this.expected.keys() : [prefix]
    const handler = this.expected.get(task)
    this.expected.delete(task)
    return handler
  }

  /** Shows a message when connecting takes long, since nobody likes to look at a screen on which nothing happens. */
  private beginWaiting() {
    let isShown = false
    const timer = setTimeout(() => {
      isShown = true
      this.events.waiting(true)
    }, patience)
    this.endWaiting = () => {
      clearTimeout(timer)
      if (isShown) this.events.waiting(false)
      isShown = false
    }
  }

  private deliver(socket: WebSocket) {
    for (const { task, text, sent, answered } of this.outbox.splice(0)) {
      if (answered) this.expected.set(task, answered)
      socket.send(text)
      void this.follow(socket, sent)
    }
    this.closeWhenSilent()
  }

  /** Calls `sent` once the socket's buffer is empty, because the message has left the device by then. */
  private async follow(socket: WebSocket, sent?: () => void) {
    while (socket.readyState === isOpen && socket.bufferedAmount)
      await new Promise((resolve) => setTimeout(resolve, 50))
    if (!socket.bufferedAmount) sent?.()
  }

  /** Closes a silent connection. If it owes an answer it may be dead, and the next message needs a new one. */
  private closeWhenSilent() {
    this.closeAfter(this.expected.size ? answerWithin : idleAfter)
  }

  private closeAfter(time: number) {
    clearTimeout(this.timer)
    this.closesAt = Date.now() + time
    this.timer = setTimeout(() => this.end(), time)
  }

  private end() {
    clearTimeout(this.timer)
    this.endWaiting()
    const { socket } = this
    this.socket = undefined
    socket?.close()
    if (this.outbox.splice(0).length) this.events.unreachable()
    else if (socket?.bufferedAmount) this.events.lost()
    else if (this.expected.size) this.events.unanswered()
    this.expected.clear()
  }
}
