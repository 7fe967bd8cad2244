import { dialogs, hideToast, toast, wording, type Said } from '@/platform'
import { wsHostURI } from '../kept'
import { commandOf, type CommandName } from './commands'
import { Connection, type Message, type ReturnHandler } from './Connection'
import { PrintJob, type PrintValue } from './PrintJob'
import { wire } from './wire'

const asAnswer = (value: string) => (/^(true|false)$/i.test(value) ? value.toLowerCase() === 'true' : value)

/** Takes one job at a time and sends it to the print service on the shop's PC, which prints it and answers. */
export class PrintClient extends PrintJob {
  /** The app runs on the printing PC itself. */
  blIslocal = false
  NoClearAfterPrint = false
  /** The last reply and the last broadcast, as they came. */
  Result = ''
  strBroadcastMS = ''
  On_Return?: ReturnHandler
  On_Return_Remain = false
  On_Broadcast?: (value: string) => void
  On_Broadcast_Remain = false

  private readonly connections = new Map<string, Connection>()
  private lastTask = 0
  /** The message shown less than a second ago. It isn't repeated, since several jobs may fail at once. */
  private recentMessage = ''

  override DoInit() {
    super.DoInit()
    this.NoClearAfterPrint = false
  }

  GetTaskID = () => `${Date.now().toString(36)}${++this.lastTask}`

  /** Prints the job. Its answer goes to the handler, whatever other jobs are under way. */
  PRINT(answered = this.answer) {
    const sent = () => toast('发送打印任务成功')
    return this.post(wire.acts.print, { answered, sent, keep: this.NoClearAfterPrint })
  }

  /** Sends the job with a command and begins a new one. */
  post(act: string, { keep = false, ...handlers }: Pick<Message, 'answered' | 'sent'> & { keep?: boolean } = {}) {
    const task = this.GetTaskID()
    this.setPage({ [wire.task]: task })
    this.wsSend({ task, text: this.createPostDataString(act), ...handlers })
    if (!keep) this.DoInit()
    return task
  }

  SET_PRINT_MODE(name = '', value: PrintValue = ''): string | false | undefined {
    const mode = name.toLowerCase()
    if (!mode) return false
    this.setPage({ [mode]: value })
    if (mode === 'noclear_after_print') this.NoClearAfterPrint = !!value && value !== 'false'
    return /window_def|control_printer/.test(mode) ? this.post('onlysetprint') : undefined
  }

  /**
   * A command beside printing: `run('GET_VALUE', 'PRINTER_COUNT', 0)`. Returns the task id with which the answer
   * begins.
   */
  run(name: CommandName, ...args: PrintValue[]): string | undefined {
    const { act, values, needs = values.map((_value, at) => at), onlyLocal } = commandOf(name)
    if (onlyLocal && !this.blIslocal) console.warn(onlyLocal)
    else if (needs.every((at) => args[at] !== undefined && args[at] !== '')) {
      this.setPage(Object.fromEntries(values.map((value, at) => [value, args[at]])))
      return this.post(act)
    }
    this.DoInit()
    return undefined
  }

  /** Shows a fault that came after a job had been sent to this address. */
  protected tellFault(content: Said, _address: string) {
    const text = wording.value(content)
    if (this.recentMessage === text) return
    this.recentMessage = text
    setTimeout(() => (this.recentMessage = ''), 1000)
    void dialogs.alert({ title: '提示', content })
  }

  private wsSend(message: Message) {
    this.Result = ''
    const address = wsHostURI.get() ?? ''
    if (!this.connections.has(address)) this.connections.set(address, this.connectionTo(address))
    this.connections.get(address)!.post(message)
  }

  private connectionTo(address: string) {
    return new Connection(address, {
      reply: (text, onAnswer) => this.resultHandle(text, address, onAnswer),
      waiting: (isWaiting) => (isWaiting ? toast('正在连接打印电脑…', { duration: 10_000 }) : hideToast()),
      lost: () => this.tellFault('发送打印任务失败', address),
      unanswered: () => {
        hideToast()
        this.tellFault('打印服务没有回应\n请查看打印机后再重新打印', address)
      },
      unreachable: () => {
        const pc = /\/\/([^/]*)/.exec(address)?.[1]
        this.tellFault(
          ['printerPcOff', '连接打印服务失败\n请确认电脑 {0} 已开机并运行打印服务，且与本机在同一网络', pc],
          address,
        )
      },
    })
  }

  /** A reply is "<task>=<value>", or has the name of an error or a broadcast in place of the task. */
  private resultHandle(text: string, address: string, onAnswer = this.answer) {
    this.Result = text
    const at = text.indexOf('=')
    const [prefix, value] = [text.slice(0, at), text.slice(at + 1)]
    if (at < 0 || at > 29) return console.warn('print service:', text)
    if (prefix.includes('ErrorMS'))
      return this.tellFault(['printServiceFault', '打印服务报告错误：{0}', value], address)
    if (prefix.includes('BroadcastMS')) {
      this.strBroadcastMS = value
      return this.handle('On_Broadcast', (handler) => handler(value))
    }
    onAnswer(prefix, asAnswer(value))
  }

  /** Receives the answers that no job has a handler for. */
  protected readonly answer: ReturnHandler = (task, value) =>
    this.handle('On_Return', (handler) => handler(task, value))

  /** Calls a handler and removes it, unless the handler is meant to stay or has set another one in its place. */
  private handle<K extends 'On_Return' | 'On_Broadcast'>(name: K, call: (handler: NonNullable<this[K]>) => void) {
    const handler = this[name]
    if (!handler) return
    call(handler)
    if (!this[`${name}_Remain`] && this[name] === handler) this[name] = undefined as this[K]
  }
}
