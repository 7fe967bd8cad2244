import { computed, proxyRefs, shallowReactive, shallowRef, watch } from 'vue'
import { serverTime } from '@/common'
import { events, takeWindowLock, storage, stored, storedFamily, toast } from '@/platform'
import { state } from '@/store'
import { driverOf, laneOf } from '../drivers'
import { tillPrinter } from '../printerTypes'
import { CopiesLeft } from './copiesLeft'
import { NoPrinter } from './noPrinter'
import type { NewTask, PrintTask } from './task'

const lists = { waiting: [] as PrintTask[], printing: [] as PrintTask[], failed: [] as PrintTask[] }
type List = keyof typeof lists

/**
 * Papers that are still to be printed. They are stored, because a kitchen must get its ticket even if the app was
 * closed in between. Each paper is stored separately, by its window and its number, since a logo makes it long. Earlier
 * versions had one list for each window, or stored the paper without a list.
 */
const unprinted = storedFamily<PrintTask | PrintTask[]>('unprinted:', { in: 'large', until: 'removed' })
/** Earlier versions had one list for all windows. */
const unprintedBefore = stored<PrintTask[]>('unprinted', { in: 'large', until: 'removed' })
const ownWindow = Math.random().toString(36).slice(2)
const holdPapers = (window: string) => takeWindowLock(`unprinted:${window}`)
let isHeld = false
let lastId = 0

const anHour = 3_600_000
/**
 * Whether a paper is from an earlier day, and needn't be printed any more: nobody waits for yesterday's drinks, and
 * yesterday's receipts are printed from their orders. Until an hour after midnight, yesterday's papers still count as
 * today's.
 */
const isOld = ({ timestamp }: PrintTask) => timestamp < new Date(serverTime().getTime() - anHour).setHours(0, 0, 0, 0)

const asTheyCame = (one: PrintTask, other: PrintTask) => one.timestamp - other.timestamp || one.id - other.id

/**
 * The papers of one group. They are printed and removed as this group's, even if another group has signed in meanwhile.
 */
function newQueue() {
  const storedPapers = new Map<number, { task: PrintTask; place: ReturnType<typeof unprinted.of> }>()
  const queue = shallowReactive({ ...lists })
  function dropOld() {
    if (queue.failed.some(isOld)) queue.failed = queue.failed.filter((task) => !isOld(task))
  }
  function owe(tasks: PrintTask[] = []) {
    const owed = tasks.map((task) => ({
      ...task,
      id: ++lastId,
      failedTime: task.failedTime ?? serverTime().getTime(),
      error: task.error ?? '关闭前没有打印完',
    }))
    if (owed.length) queue.failed = [...owed, ...queue.failed]
  }
  async function takeUp() {
    owe(unprintedBefore.take())
    const windowOf = (name: string) => name.split('/')[0]
    const names = unprinted.names()
    const others = new Set(names.map(windowOf).filter((window) => window !== ownWindow))
    await Promise.all(
      [...others].map(async (window) => {
        // If the other window is still open, it prints its papers itself.
        const end = await holdPapers(window)
        const papers = names.filter((name) => windowOf(name) === window).map((name) => unprinted.of(name))
        // Sorted here, because the device sorts their names as texts: 10 before 9.
        if (end) owe(papers.flatMap((paper) => paper.take() ?? []).sort(asTheyCame))
        end?.()
      }),
    )
    dropOld()
  }
  watch(
    queue,
    ({ failed, printing, waiting }) => {
      if (!isHeld) void holdPapers(ownWindow)
      isHeld = true
      const tasksById = new Map([...waiting, ...printing, ...failed].map((task) => [task.id, task]))
      for (const [id, { place }] of storedPapers) {
        if (tasksById.has(id)) continue
        place.remove()
        storedPapers.delete(id)
      }
      for (const [id, task] of tasksById) {
        const { task: storedTask, place = unprinted.of(`${ownWindow}/${id}`) } = storedPapers.get(id) ?? {}
        if (storedTask === task) continue
        // Stored as a list, because a window that still runs an earlier version can't read anything else.
        place.set([task])
        storedPapers.set(id, { task, place })
      }
    },
    { flush: 'sync' },
  )
  return { queue, takeUp, dropOld }
}
type Queue = ReturnType<typeof newQueue>['queue']

const queues = new Map<string, ReturnType<typeof newQueue>>()
function ownQueue() {
  const owner = storage.owner()
  if (!queues.has(owner)) queues.set(owner, newQueue())
  return queues.get(owner)!
}
const ownPapers = shallowRef(ownQueue())
events.on('ownerChanged', () => void (ownPapers.value = ownQueue()))

const listOf = (list: List) =>
  computed({ get: () => ownPapers.value.queue[list], set: (tasks) => void (ownPapers.value.queue[list] = tasks) })

/** All papers of this group that aren't printed yet, in the order in which they came. */
export const printQueue = proxyRefs({
  waiting: listOf('waiting'),
  printing: listOf('printing'),
  failed: listOf('failed'),
})

/**
 * Adds the papers that a closed window hasn't printed to the failed ones. Nobody knows how much of a paper came out, so
 * the cashier has to print it.
 */
export const recoverPapers = () => ownPapers.value.takeUp()

const put = (list: List, task: PrintTask, queue: Queue = ownPapers.value.queue) =>
  void (queue[list] = [...queue[list], task])
function take(list: List, task: PrintTask, queue: Queue = ownPapers.value.queue) {
  const isThere = queue[list].includes(task)
  if (isThere) queue[list] = queue[list].filter((other) => other !== task)
  return isThere
}

function fail(task: PrintTask, error: Error, queue: Queue) {
  const copies = error instanceof CopiesLeft ? error.copies : task.copies
  put('failed', { ...task, copies, failedTime: serverTime().getTime(), error: error.message }, queue)
  if (queue !== ownPapers.value.queue) return
  events.emit('paperFailed', { billCode: task.billCode, printerType: task.printerType, why: error.message })
}

const allPapers = (list: List, lane: string) =>
  [...queues.values()].flatMap(({ queue }) =>
    queue[list].filter((task) => laneOf(task) === lane).map((task) => ({ task, queue })),
  )

/** Printers that didn't respond when they were last tried. */
const silent = new Set<string>()
const printerOf = ({ printerType, ip }: PrintTask) => `${printerType}/${ip}`

/**
 * The next paper to print. Papers with priority come first. Papers for a printer that seems to be off come last, so
 * that they don't hold up the others.
 */
function next(lane: string) {
  const waiting = allPapers('waiting', lane)
  const reachable = waiting.filter(({ task }) => !silent.has(printerOf(task)))
  const first = reachable.length ? reachable : waiting
  return first.find(({ task }) => task.priority) ?? first[0]
}

/** Prints the waiting papers of one lane, one after the other. */
async function work(lane: string) {
  for (let found = next(lane); found; found = next(lane)) {
    const { task, queue } = found
    put('printing', task, queue)
    take('waiting', task, queue)
    try {
      await (
        await driverOf(task)
      )(task)
      silent.delete(printerOf(task))
    } catch (thrown) {
      const error = thrown as Error
      console.error('打印任务失败:', task.billCode, error)
      fail(task, error, queue)
      if (queue === ownPapers.value.queue) toast(error.message)
      if (error instanceof NoPrinter) {
        silent.add(printerOf(task))
        const others = allPapers('waiting', lane).filter((other) => printerOf(other.task) === printerOf(task))
        for (const other of others) if (take('waiting', other.task, other.queue)) fail(other.task, error, other.queue)
      } else silent.delete(printerOf(task))
    }
    take('printing', task, queue)
  }
}

/** Drops yesterday's failed papers, at a till that stays open for days. */
export const dropOldPapers = () => ownPapers.value.dropOld()

/** Queues a paper without waiting for it. If it can't be printed, it is listed among the failed ones. */
export function enqueuePrint(task: NewTask) {
  dropOldPapers()
  const entry: PrintTask = {
    ...task,
    billCode: task.billCode || 'default',
    id: ++lastId,
    timestamp: serverTime().getTime(),
  }
  const lane = laneOf(entry)
  put('waiting', entry)
  if (!allPapers('printing', lane).length) void work(lane)
}

/** Prints a failed paper before all others. False when somebody has done so already. */
export function retrySingleFailedTask(task: PrintTask) {
  if (!take('failed', task)) return false
  const { failedTime: _time, error: _error, ...again } = task
  enqueuePrint({ ...again, priority: true })
  return true
}

export function retryFailedTasks() {
  dropOldPapers()
  return printQueue.failed.filter(retrySingleFailedTask).length
}

/** Drops a failed paper that nobody wants any more. */
export const dismissFailedTask = (task: PrintTask) => void take('failed', task)

/** Drops all failed papers. */
export const clearFailedTasks = () => void (printQueue.failed = [])

const isReceipt = ({ paper }: PrintTask) => paper.kind !== 'kitchen' && paper.kind !== 'label'

/** Whether the paper was made for a receipt printer that the till has since replaced. */
function isForAnother({ isOfTill, printerType, ip }: PrintTask) {
  const now = state.getInfo && tillPrinter(state.getInfo)
  return !!isOfTill && !!now && (now.printerType !== printerType || now.ip !== ip)
}

/**
 * Whether an order's receipt is already queued. A failed receipt is put into the queue again here, so that no second
 * one is printed.
 */
export function retryReceipt(billCode: string) {
  const isIt = (task: PrintTask) => task.billCode === billCode && isReceipt(task)
  printQueue.failed = printQueue.failed.filter((task) => !isIt(task) || !isForAnother(task))
  const failed = printQueue.failed.find(isIt)
  return failed ? retrySingleFailedTask(failed) : [...printQueue.waiting, ...printQueue.printing].some(isIt)
}

/** Drops the waiting papers. The one that is being printed continues, and failed ones stay. */
export const clearQueue = () => void (printQueue.waiting = [])
