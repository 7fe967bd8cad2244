import type { Parameters } from '@/api'
import type { TransferHeader } from '@/bills/bill'
import type { SideField } from '@/bills/header'
import type { Scope } from '@/store'

interface Situation {
  header: Partial<TransferHeader>
  parameters: Parameters
  scope: Pick<Scope, 'isStore' | 'isCustomer'>
  /** In a quick transfer, the number of warehouses to choose from on the other side. */
  quickStocks?: number
}

/** The user can't change the side of the user's own warehouse. */
const isOwn = (side: 'out' | 'in', { KC0025 }: Parameters) => !KC0025 || KC0025 === (side === 'out' ? '0' : '1')

const hasSource = ({ hasDtl, sBillNo }: Situation['header']) => !!hasDtl || !!sBillNo

function ouDisabled(side: 'out' | 'in', { header, parameters, scope, quickStocks = 0 }: Situation) {
  return (
    hasSource(header) ||
    parameters.KC0072 === '1' ||
    (scope.isStore && (isOwn(side, parameters) || quickStocks > 0)) ||
    (scope.isCustomer && (isOwn(side, parameters) || parameters.KC0022 === '1'))
  )
}

const stockDisabled = (side: 'out' | 'in', { header, parameters, scope, quickStocks }: Situation) =>
  hasSource(header) || (scope.isStore && (isOwn(side, parameters) || quickStocks === 1))

/** Whether a side can't be changed although the bill is open. */
export const billLocks: Record<SideField, (situation: Situation) => boolean> = {
  outOu: (situation) => !!situation.header.isChangeOutStock || ouDisabled('out', situation),
  outStock: (situation) => !!situation.header.isChangeOutStock || stockDisabled('out', situation),
  inOu: (situation) => ouDisabled('in', situation),
  inStock: (situation) => stockDisabled('in', situation),
}

/** On the page with the rest of the header, the sending organisation can be changed in some cases in which the bill locks it. */
export const moreLocks: typeof billLocks = {
  ...billLocks,
  outOu: ({ header, parameters, scope }) =>
    !!header.isChangeOutStock ||
    hasSource(header) ||
    ((scope.isStore || scope.isCustomer) && (isOwn('out', parameters) || parameters.KC0022 === '1')),
}
