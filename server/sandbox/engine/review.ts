import { refuse, type Method, type Request } from '../service'
import type { World } from '../world'
import { statusNames, type Bill, type BillKind } from './kind'
import { mustHave, type Action } from './rights'
import { movedBy } from './movedBy'
import { mayBeShort } from './parameters'
import { mustWrite, ownBill } from './ownership'
import { reversed, stock } from './stock'

/** The statuses from which each step starts, and the one that it leads to. */
const steps = {
  send: { from: [0, 3], to: 1, label: '送审', right: 'Send' },
  antiSend: { from: [1], to: 0, label: '反送审', right: 'AntiSend' },
  audit: { from: [1, 2], to: 4, label: '审核', right: 'Audit' },
  antiAudit: { from: [4], to: 0, label: '反审核', right: 'AntiAudit' },
  retrieval: { from: [2], to: 1, label: '取回', right: undefined },
  // Voided bills count as never written; stopped ones end early.
  voided: { from: [0, 3, 4], to: 5, label: '作废', right: 'Cancel' },
  stop: { from: [4], to: 6, label: '终止', right: 'Stop' },
} satisfies Record<string, { from: number[]; to: number; label: string; right?: Action }>

export type Step = keyof typeof steps

type Asked = Pick<Request, 'input' | 'user' | 'world'>

/** Applies a review step to a bill, or refuses and leaves everything as it was. */
export function take(step: Step, bill: Bill, kind: BillKind, request: Asked) {
  const { right }: { right?: Action } = steps[step]
  if (right) mustHave(request.user, kind.pageKey, right)
  mustWrite(request, kind, bill)
  applyStep(step, bill, kind, request)
}

/** Applies a review step to a bill without checking any right. */
export function applyStep(step: Step, bill: Bill, kind: BillKind, { input, user, world }: Asked) {
  const { from, label }: { from: number[]; label: string } = steps[step]
  const status: number = bill[kind.status]
  if (!from.includes(status)) refuse(`单据${bill.billCode}${statusNames[status] ?? '未生效'}，不能${label}`)

  const isNo = step === 'audit' && Number(input.checkResult ?? 1) !== 1
  const isFirstOfTwo = step === 'audit' && status === 1 && !!kind.needsTwo?.(bill, world)
  const newStatus = isNo ? 3 : isFirstOfTwo ? 2 : steps[step].to
  if (step === 'send' || (step === 'audit' && !isNo)) {
    if (!bill.lines.length && !kind.mayBeEmpty?.(bill)) refuse('请先添加明细!')
    kind.isReady?.(bill, world)
  }
  if (newStatus === 4) takeEffect(bill, kind, world)
  if (step === 'antiAudit' || (step === 'voided' && status === 4)) {
    kind.mayReturn?.(bill, world)
    stock(world).apply(reversed(bill.moved[kind.status] ?? []), {
      mayBeShort: mayBeShort(world),
      by: movedBy(world, kind, bill),
      at: kind.movesAt?.(bill),
    })
    delete bill.moved[kind.status]
  }
  const resultText = isNo ? `退审${input.checkNote ? `：${input.checkNote}` : ''}` : label
  ;(bill.reviewLog ??= []).push({
    pageKey: kind.pageKey,
    createdTime: new Date().toISOString(),
    userName: user.userName,
    checkResult: resultText,
    useTime: '',
  })
  if (step === 'audit')
    Object.assign(bill, {
      auditBy: user.userName,
      auditTime: new Date().toISOString(),
      checkNote: input.checkNote ?? '',
    })
  bill[kind.status] = newStatus
  kind.afterStatusChange?.(bill, world)
}

function takeEffect(bill: Bill, kind: BillKind, world: World) {
  const moves = kind.moves?.(bill, world) ?? []
  stock(world).apply(moves, {
    mayBeShort: mayBeShort(world),
    by: movedBy(world, kind, bill),
    at: kind.movesAt?.(bill),
  })
  bill.moved[kind.status] = moves
  bill.movedAt = { ...bill.movedAt, [kind.status]: new Date().toISOString() }
}

/** The review's calls, as most services name them. Each returns one record for each bill. */
export function reviewOf(kind: BillKind) {
  const run =
    (step: Step): Method =>
    (request) =>
      [request.input.ids ?? request.input.id].flat().map((id) => {
        const bill = ownBill(request, kind, id)
        take(step, bill, kind, request)
        return { id: bill.id, billCode: bill.billCode, status: bill[kind.status] }
      })
  return {
    Send: run('send'),
    AntiSend: run('antiSend'),
    Audit: run('audit'),
    AntiAudit: run('antiAudit'),
    Retrieval: run('retrieval'),
  }
}
