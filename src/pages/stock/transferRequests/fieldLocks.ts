import type { Parameters } from '@/api'
import type { Side, SideField } from '@/bills/header'
import type { Scope } from '@/store'
import { rulesOf, type RequestKind } from './requestKind'

interface Situation {
  kind: RequestKind
  header: { hasDtl?: boolean; kc0005?: boolean }
  parameters: Parameters
  scope: Pick<Scope, 'isStore' | 'isCustomer'>
  /** Whether the other side is the shop's only partner. */
  isAssigned: boolean
}

/** Whether a side is the user's own, which can't be changed. If the chain hasn't set which side that is, both are. */
function isOwn(side: Side, { kind, parameters: { KC0023 } }: Situation) {
  const { ownSide } = rulesOf(kind)
  if (ownSide) return ownSide === side
  return !KC0023 || KC0023 === (side === 'out' ? '1' : '0')
}

/** The request has goods already, or its sender is fixed. */
const isSettled = (side: Side, { header }: Situation) => !!header.hasDtl || (side === 'out' && !!header.kc0005)

const ouDisabled = (side: Side) => (situation: Situation) => {
  const { scope, parameters, isAssigned } = situation
  return (
    isSettled(side, situation) ||
    (scope.isStore && (isOwn(side, situation) || isAssigned || parameters.KC0022 === '1')) ||
    (scope.isCustomer && (side === 'in' || !parameters.KC0023 || parameters.KC0023 === '1'))
  )
}

const stockDisabled = (side: Side) => (situation: Situation) =>
  isSettled(side, situation) || (situation.scope.isStore && (isOwn(side, situation) || situation.isAssigned))

/** Whether a side can't be changed although the request is open. */
export const billLocks: Record<SideField, (situation: Situation) => boolean> = {
  outOu: ouDisabled('out'),
  outStock: stockDisabled('out'),
  inOu: ouDisabled('in'),
  inStock: stockDisabled('in'),
}

/** The page with the rest of the header locks both organisations where they follow their warehouses; the request doesn't. */
export const moreLocks: typeof billLocks = {
  ...billLocks,
  outOu: (situation) => situation.parameters.KC0072 === '1' || billLocks.outOu(situation),
  inOu: (situation) => situation.parameters.KC0072 === '1' || billLocks.inOu(situation),
}

interface Asking extends Omit<Situation, 'header' | 'scope'> {
  scope: Pick<Scope, 'isStore' | 'isCustomer' | 'shop'>
}

/** Whether a user of the list can't choose this field. */
export function listLocked(field: SideField, situation: Asking): boolean {
  const { kind, scope, parameters, isAssigned } = situation
  const side = field.startsWith('out') ? 'out' : 'in'
  const isOwnSide = isOwn(side, { ...situation, header: {} })
  const mayBeEither = !rulesOf(kind).ownSide
  if (field.endsWith('Stock')) return scope.isStore && (isOwnSide || isAssigned)
  if (scope.isStore) {
    if (mayBeEither || isOwnSide || isAssigned) return true
    return scope.shop?.shopWorkPropertyid !== 1 || parameters.KC0022 === '1'
  }
  return scope.isCustomer ? !mayBeEither && isOwnSide : parameters.KC0072 === '1'
}
