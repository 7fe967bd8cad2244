import { shallowReactive, watch } from 'vue'
import { events, stored, toast } from '@/platform'
import { driverOf, laneOf } from '../drivers'
import { NoPrinter } from './noPrinter'
import type { NewTask, PrintTask } from './task'

/** All papers that aren't out yet, in the order in which they came. */
export const printQueue = shallowReactive({
  waiting: [] as PrintTask[],
  printing: [] as PrintTask[],
  failed: [] as PrintTask[],
})
type List = keyof typeof printQueue
let lastId = 0

/** What is still owed: a kitchen must get its ticket, though the app was closed in between. */
const unprinted = stored<PrintTask[]>('unprinted', { in: 'large', until: 'removed' })
let isTakenUp = false

/** Takes up what didn't come out before the app was closed. Nobody knows how far a paper had come: the cashier prints it. */
export function takeUpPapers() {
  if (isTakenUp) return
  isTakenUp = true
  const owed = (unprinted.get() ?? []).map((task) => ({
    ...task,
    id: ++lastId,
    failedTime: task.failedTime ?? Date.now(),
    error: task.error ?? '关闭前没有打印完',
  }))
  if (owed.length) printQueue.failed = [...owed, ...printQueue.failed]
}
watch(
  printQueue,
  ({ failed, printing, waiting }) => {
    takeUpPapers()
    const owed = [...failed, ...printing, ...waiting]
    unprinted.set(owed.length ? owed : undefined)
  },
  { flush: 'sync' },
)

const put = (list: List, task: PrintTask) => void (printQueue[list] = [...printQueue[list], task])
function take(list: List, task: PrintTask) {
  const isThere = printQueue[list].includes(task)
  if (isThere) printQueue[list] = printQueue[list].filter((other) => other !== task)
  return isThere
}

function fail(task: PrintTask, error: Error) {
  put('failed', { ...task, failedTime: Date.now(), error: error.message })
  events.emit('paperFailed', { billCode: task.billCode, printerType: task.printerType, why: error.message })
}

/** Prints what waits on one way out, paper after paper, receipts first. */
async function work(lane: string) {
  const waiting = () => printQueue.waiting.filter((task) => laneOf(task) === lane)
  for (let task = waiting()[0]; task; task = waiting().find(({ priority }) => priority) ?? waiting()[0]) {
    take('waiting', task)
    put('printing', task)
    try {
      await (
        await driverOf(task)
      )(task)
    } catch (thrown) {
      const error = thrown as Error
      console.error('打印任务失败:', task.billCode, error)
      fail(task, error)
      toast(error.message)
      const { printerType, ip } = task
      const others =
        error instanceof NoPrinter
          ? waiting().filter((other) => other.printerType === printerType && other.ip === ip)
          : []
      for (const other of others) if (take('waiting', other)) fail(other, error)
    }
    take('printing', task)
  }
}

/** Hands a paper over. Nobody waits for it: one that doesn't come out stands among the failed ones. */
export function enqueuePrint(task: NewTask) {
  const entry: PrintTask = { ...task, billCode: task.billCode || 'default', id: ++lastId, timestamp: Date.now() }
  put('waiting', entry)
  if (!printQueue.printing.some((other) => laneOf(other) === laneOf(entry))) void work(laneOf(entry))
}

/** Prints a failed paper before all others. False when somebody has done so already. */
export function retrySingleFailedTask(task: PrintTask) {
  if (!take('failed', task)) return false
  const { failedTime: _time, error: _error, ...again } = task
  enqueuePrint({ ...again, priority: true })
  return true
}

export const retryFailedTasks = () => printQueue.failed.filter(retrySingleFailedTask).length

/** Gives a failed paper up: nobody wants it any more. */
export const dismissFailedTask = (task: PrintTask) => void take('failed', task)

/** Whether an order's receipt is on its way. One that has failed sets out again: nobody wants it twice. */
export function takeUpReceipt(billCode: string) {
  const isIt = (task: PrintTask) => task.billCode === billCode && task.priority
  const failed = printQueue.failed.find(isIt)
  return failed ? retrySingleFailedTask(failed) : [...printQueue.waiting, ...printQueue.printing].some(isIt)
}

/** Forgets what waits. What is being printed goes on, and what has failed stays. */
export const clearQueue = () => void (printQueue.waiting = [])
