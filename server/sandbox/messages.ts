import { billKinds } from './bills/kinds'
import { billsOf } from './engine/bills'
import type { Bill } from './engine/kind'
import { finds } from './engine/menus'
import { owns, mayWrite } from './engine/ownership'
import { rightsOf } from './engine/rights'
import { stockName } from './engine/views'
import { inEnglish } from './inEnglish'
import { batchStock, warnings } from './inventory/batchStock'
import { paged, refuse, type Fields, type Method, type Request } from './service'
import { hasAllStyles, isOver, planOf, published } from './styleSelection/plan'

/*
 * The message service. To-dos are not stored, because each waiting bill is a to-do for the users who may review it, or
 * who have to send or receive its goods.
 */

/** What a transfer waits for; other bills wait to be sent for review. */
const waitingStates: Record<string, string> = { transferOutOfStock: '待发货', transferReceipt: '待收货' }
const sentStatuses = [1, 2]
const unsentStatuses = [0, 3]

function toDos({ user, world }: Pick<Request, 'user' | 'world'>, isDone = false) {
  const isOwn = (stockId: unknown) => owns({ user, world }, { stockId })
  return billKinds().flatMap((kind) => {
    const { name: billName, billType, waitsFor } = kind
    if (!waitsFor) return []
    const mayAudit = rightsOf(user, kind.pageKey).Audit
    const isReviewer = (bill: Bill) => mayAudit && mayWrite({ user, world }, kind, bill)
    const isToDo = (bill: Bill) =>
      (unsentStatuses.includes(bill[kind.status]) && isOwn(bill[waitsFor])) ||
      (sentStatuses.includes(bill[kind.status]) && isReviewer(bill))
    const bills = billsOf(world, kind).filter((bill) => (isDone ? bill.auditBy === user.userName : isToDo(bill)))
    const stateOf = (bill: Bill) => {
      if (isDone) return ''
      return sentStatuses.includes(bill[kind.status]) ? '待审核' : (waitingStates[kind.pageKey] ?? '待送审')
    }
    return bills.map((bill) => {
      const route = [bill.outStockId, bill.inStockId]
        .map((id) => stockName(world, id))
        .filter(Boolean)
        .join(' → ')
      const state = user?.language === 'en' ? inEnglish(stateOf(bill)) : stateOf(bill)
      const step = (
        bill.reviewLog as { checkResult: string; userName: string; createdTime: string }[] | undefined
      )?.findLast(({ checkResult }) => checkResult === '送审')
      return {
        id: billType! * 1_000_000 + bill.id,
        billName,
        billId: bill.id,
        billNo: bill.id,
        billCode: bill.billCode,
        auditBillCode: bill.billCode,
        ouId: bill.ouId,
        senderName: step?.userName ?? bill.createdBy,
        senderOuName: world.group.ouName,
        sendTime: step?.createdTime ?? bill.createdTime,
        receiveTime: step?.createdTime ?? bill.createdTime,
        msgContent: `<p>${[state, route].filter(Boolean).join(' · ')}</p>`,
      }
    })
  })
}

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
const notices = ({ world }: Pick<Request, 'world'>) =>
  world.keep('messages', () => [
    {
      id: 3,
      billTypeId: 4,
      billName: '元旦营业时间',
      jumpPath: '',
      receiveTime: hoursAgo(3),
      msgContent:
        '<p>1 月 1 日各门店 <b>10:00</b> 开门，请提前安排班次。</p><ul><li>前一天完成交班</li><li>检查收银机零钱</li></ul>',
    },
    // Pasted notices may contain scripts, which must not run.
    {
      id: 4,
      billTypeId: 4,
      billName: '春季新品到货',
      jumpPath: '',
      receiveTime: hoursAgo(30),
      msgContent:
        '<p onclick="alert(1)">春季新品本周陆续到店。</p><p><img src="/pictures/goods/1.svg" width="160" onload="document.title=\'hacked\'"></p>',
    },
  ])
/** Warnings for those who manage stock. They are calculated, so they disappear with their cause. */
function warningsFor(request: Pick<Request, 'user' | 'world'>) {
  if (!finds(request, ['ShopTools'])) return []
  const [firstNotice] = notices(request)
  const rows = batchStock(request)
  return warnings.flatMap(({ billNo, billName, findRows, messageFor }) => {
    const affectedRows = rows.length ? findRows(rows) : []
    return affectedRows.length
      ? {
          id: billNo,
          billTypeId: 2,
          billNo,
          billName,
          jumpPath: '批次库存查询',
          receiveTime: firstNotice.receiveTime,
          msgContent: messageFor(affectedRows),
        }
      : []
  })
}
/** The notices for everybody, and the user's warnings. */
const noticesFor = (request: Pick<Request, 'user' | 'world'>) => [...warningsFor(request), ...notices(request)]
const readIdsOf = ({ user, world }: Pick<Request, 'user' | 'world'>) =>
  world.keep(`messages.${user.userId}`, () => new Set<number>())

/** The styles that a buyer still has to draw, until the last day. */
const toDraw = ({ user, world }: Pick<Request, 'user' | 'world'>) =>
  planOf(world)
    .tasks.filter((task) => task.buyerId === user.userId && !hasAllStyles(world, task) && !isOver(task.uploadEndTime))
    .map((task) => ({
      id: 90_000_000 + task.id,
      billName: '智能传款',
      billId: task.id,
      billNo: task.id,
      billCode: task.structName,
      auditBillCode: task.structName,
      ouId: task.ouId,
      senderName: task.buyerName,
      senderOuName: world.group.ouName,
      sendTime: task.taskStartTime,
      receiveTime: task.taskStartTime,
      msgContent: `<p>${task.structName}还差 <b>${task.skcQty - published(world, task).length}</b> 款</p>`,
    }))

function messages(request: Request, billTypeId: number, status: number) {
  if (billTypeId === 3) return status === 2 ? toDos(request, true) : [...toDos(request), ...toDraw(request)]
  return noticesFor(request).filter(
    (message) =>
      message.billTypeId === billTypeId && (!status || (status === 2) === readIdsOf(request).has(message.id)),
  )
}

const holds = (word: unknown) => (message: Fields) =>
  `${message.billName} ${message.billCode ?? ''} ${message.senderName ?? ''}`.includes(String(word ?? '').trim())

export const list: Method = (request) => {
  const { input } = request
  const unread = (billTypeId: number) => messages(request, billTypeId, 1).length
  const rows = (messages(request, Number(input.billTypeId), Number(input.status)) as Fields[]).filter(
    holds(input.keyWord),
  )
  const latestFirst = rows.sort((one, other) => String(other.receiveTime).localeCompare(String(one.receiveTime)))
  return { ...paged(latestFirst, input), unreadCount: unread(3), warningCount: unread(2), noticeCount: unread(4) }
}

export const one: Method = (request) => {
  const id = Number(request.input.id)
  const found =
    [...noticesFor(request), ...toDos(request), ...toDos(request, true), ...toDraw(request)].find(
      (message) => message.id === id,
    ) ?? refuse('单据已被处理或删除')
  readIdsOf(request).add(id)
  return found
}
