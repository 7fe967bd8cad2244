import type { Parameters } from '@/api'
import type { HeaderForm } from '@/bills/bill'
import { transportChoices, useChoices, useSides } from '@/bills/header'
import { stockRequest, type SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { billLocks } from './fieldLocks'
import type { RequestHeader } from './request'
import type { RequestKind } from './requestKind'
import { billOffer } from './stockChoice'

interface Surroundings {
  kind: RequestKind
  parameters: () => Parameters
  scope: Scope
  locks: typeof billLocks
  /** Whether the other side is the shop's only partner. */
  isAssigned: () => boolean
  /** The warehouses that the other side may be, if there are fewer than all. */
  partners?: () => SelectRow[]
  /** Called when the request's organisation has changed. */
  ouChanged?: () => unknown
}

/** The picked fields of a request, on its own page and on the one with the rest of its header. */
export function useRequestHeader(
  form: HeaderForm<RequestHeader>,
  { kind, parameters, scope, locks, isAssigned, partners, ouChanged }: Surroundings,
) {
  const { choices, preset, getRceivingInfo } = useSides(form, {
    inOuName: 'inOuName',
    ouFollows: () => parameters().KC0072 === '1',
    isLocked: (field) =>
      locks[field]({ kind, header: form.header, parameters: parameters(), scope, isAssigned: isAssigned() }),
    stockRequest(field) {
      const side = field === 'outStock' ? 'out' : 'in'
      const { stockTypeId, ...control } = billOffer(side, kind, parameters())
      const OuId = parameters().KC0072 === '0' ? form.header[`${side}OuId`] : ''
      return stockRequest(
        field,
        { RouteName: 'applicationForAllocation', OuId, OuIdList: [], containOoss: 0, stockTypeId },
        { ...control, defaultStocks: partners?.() },
      )
    },
    async onChange(field) {
      if (field === 'outOu') await ouChanged?.()
      if (field === 'inStock') await getRceivingInfo()
    },
  })
  return {
    preset,
    getRceivingInfo,
    ...useChoices(form, { ...choices, ...transportChoices(form, 'applicationForAllocation') }),
  }
}
