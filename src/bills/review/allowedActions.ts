import { FLOAT_CALC } from '@/common'
import type { Bill, BillHeader } from '../bill/kind'
import type { BillLine } from '../lines/line'
import { rightOf, SET_BTN_STATUS, SET_BUTTONS } from './buttons'
import { Sys0084Control } from './rights'
import { isWithMaker } from './status'

/* What a user may do with a bill in its current state, and its total amount. */

/** Whether the bill has any lines. Not every header says it. */
export const hasGoods = <H extends BillHeader>({ header, lines, searched }: Bill<H>) =>
  header.hasDtl ?? (lines.length > 0 || !!searched)

export const isUnclaimed = <H extends BillHeader>({ id, kind, header }: Bill<H>) => !!id && !!kind.isUnclaimed?.(header)

/** Whether the bill is open and the chain's settings let this user change it. */
const isOwn = <H extends BillHeader>(bill: Bill<H>) =>
  bill.status === '' ||
  (isWithMaker(bill.status) &&
    (isUnclaimed(bill) ||
      !('Sys0084' in bill.kind.parameters.bill) ||
      Sys0084Control(bill.parameters.values.Sys0084, bill.scope, bill.kind.creatorOf(bill.header))))

/** Users who may only create bills can write new ones. */
const mayWrite = ({ id, can }: { id?: number; can: (right: string) => boolean }) =>
  can('Update') || (!id && can('Create'))

/** Whether everything is loaded, and the user has the right to change such bills. */
const isWithinRights = <H extends BillHeader>(bill: Bill<H>) =>
  bill.isThere && bill.parameters.ready && !bill.failed && !bill.header.isAdjust && mayWrite(bill)

/** A saved bill is closed to users who may create bills but not change them, also before it has any goods. */
export const needsRightToChange = <H extends BillHeader>({ id, isThere, status, can }: Bill<H>) =>
  !!id && isThere && isWithMaker(Number(status)) && can('Create') && !can('Update')

export const isModifiable = <H extends BillHeader>(bill: Bill<H>) => isWithinRights(bill) && isOwn(bill)

/** The name of the user who has written a bill, or works on it. */
export const makerOf = <H extends BillHeader>({ kind, header }: Bill<H>) =>
  kind.holderOf ? kind.holderOf(header) : header.createdBy

/** The colleague to whom the chain's settings leave an open bill that this user may not change. */
export function holderOf<H extends BillHeader>(bill: Bill<H>) {
  const { id, status } = bill
  if (!id || !isWithinRights(bill) || isOwn(bill) || !isWithMaker(Number(status))) return undefined
  return makerOf(bill)
}

export function buttonsOf<H extends BillHeader>(bill: Bill<H>) {
  const { id, kind, status, isThere, isModified, failed, can } = bill
  if (!isThere || failed) return []
  const buttons = (kind.buttonsFor ?? SET_BUTTONS)(status).filter(({ event }) =>
    event === 'save' ? mayWrite(bill) : !rightOf[event] || can(rightOf[event]),
  )
  SET_BTN_STATUS({ buttons }, !!id && !isModified)
  return buttons
}

/** The amount with all changes since the bill was loaded. */
export function totalAmountOf<H extends BillHeader>({ kind, lines, savedAmount }: Bill<H>) {
  if (!kind.amountKey) return 0
  const amountOf = (line: BillLine) => (line.rowStatus === 'del' ? 0 : Number(line[kind.amountKey!] ?? 0))
  // All lines are loaded, so they are added up: prices that arrive later change them without marking them.
  if (kind.savedWhole) return lines.reduce((sum, line) => FLOAT_CALC.add(sum, amountOf(line)), 0)
  const changes = lines.filter((line) => line.rowStatus)
  return changes.reduce((sum, line) => FLOAT_CALC.add(sum, amountOf(line) - (line.originAmount ?? 0)), savedAmount)
}
