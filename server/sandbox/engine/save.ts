import { refuse, type Method, type Request } from '../service'
import { companyName } from '../world/organisations'
import { ouOfStock } from '../world/stocks'
import { billsOf, newBill } from './bills'
import { statusNames, type Bill, type BillKind } from './kind'
import { changeLines, written } from './lines'
import { refuseClosedMonth } from './closedMonths'
import { mustWrite, ownBill } from './ownership'
import { mustHave } from './rights'

/** Bills may only be changed before they are sent for review, or after a review has returned them. */
export function mustBeOpenToChange(bill: Bill, { status }: Pick<BillKind, 'status'>, what = '修改') {
  if (![0, 3].includes(bill[status]))
    refuse(`单据${bill.billCode}${statusNames[bill[status]] ?? '未生效'}，不能${what}`)
}

/** Changes a bill completely or not at all, since `change` works on a copy. */
export function changed(bill: Bill, change: (copy: Bill) => void) {
  const copy = structuredClone(bill)
  change(copy)
  Object.assign(bill, copy)
}

/** Changes a bill that may still be changed. A user who saves an older copy afterwards is refused. */
export function changeOpen(
  request: Pick<Request, 'user' | 'world'>,
  kind: BillKind,
  bill: Bill,
  change: (copy: Bill) => void,
) {
  mustWrite(request, kind, bill)
  mustBeOpenToChange(bill, kind)
  changed(bill, (copy) => {
    change(copy)
    stamp(copy, request.user)
  })
  return bill
}

/** Notes who has changed a bill last, and that older copies are out of date. */
export function stamp(bill: Bill, user: Request['user']) {
  Object.assign(bill, {
    modifiedBy: user.userName,
    modifiedTime: new Date().toISOString(),
    concurrencyStamp: bill.concurrencyStamp + 1,
  })
}

/** Refuses a warehouse that doesn't belong to the named organisation, because such a request has mixed up two ids. */
function checkOrganisations(bill: Bill, { header }: BillKind, world: Request['world']) {
  const places = [
    ['outOuId', 'outStockId'],
    ['inOuId', 'inStockId'],
    ['stockOuId' in header ? 'stockOuId' : 'ouId', 'stockId'],
  ]
  for (const [ou, stock] of places) {
    if (!(ou in header && stock in header)) continue
    const owner = ouOfStock(world, bill[stock])
    if (owner && Number(bill[ou]) && owner !== Number(bill[ou])) refuse(`仓库不属于${companyName(bill[ou])}`)
  }
}

/** Creates a bill, or changes the one that the request names. */
export function save({ input, user, world }: Request, kind: BillKind) {
  const isNew = !Number(input.id)
  mustHave(user, kind.pageKey, isNew ? 'Create' : 'Update')
  if (isNew) refuseClosedMonth(world, new Date())
  const bill = isNew ? newBill(world, kind, user) : ownBill({ user, world }, kind, input.id)
  if (!isNew) {
    mustWrite({ user, world }, kind, bill)
    mustBeOpenToChange(bill, kind)
    const readStamp = Number(input.concurrencyStamp)
    if (readStamp && readStamp !== bill.concurrencyStamp) refuse(`单据已被${bill.modifiedBy}修改，请重新打开后再保存`)
  }
  const { create, update, remove, addCodes = '', removeCodes = '' } = kind.lists
  changed(bill, (copy) => {
    Object.assign(copy, written(input, kind.header))
    stamp(copy, user)
    kind.check?.(copy, world)
    mustWrite({ user, world }, kind, copy)
    changeLines(world, copy, kind.lines, {
      create: input[create],
      update: input[update],
      remove: input[remove],
      addCodes: input[addCodes],
      removeCodes: input[removeCodes],
    })
    kind.settle?.(copy, { user, world }, bill.lines)
    checkOrganisations(copy, kind, world)
    kind.checkLines?.(copy, world)
  })
  if (isNew) billsOf(world, kind).push(bill)
  return { id: bill.id, billCode: bill.billCode }
}

export const saveOf =
  (kind: BillKind): Method =>
  (request) =>
    save(request, kind)

/** Deletes the bill that the request names. */
export const deleteOf =
  (kind: BillKind): Method =>
  ({ input, user, world }) => {
    mustHave(user, kind.pageKey, 'Delete')
    const bill = ownBill({ user, world }, kind, input.id)
    mustWrite({ user, world }, kind, bill)
    mustBeOpenToChange(bill, kind, '删除')
    const bills = billsOf(world, kind)
    bills.splice(bills.indexOf(bill), 1)
  }
