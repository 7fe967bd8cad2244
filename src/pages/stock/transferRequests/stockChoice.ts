import type { Parameters } from '@/api'
import type { Side } from '@/bills/header'
import type { SelectRequest } from '@/select'
import type { Scope } from '@/store'
import { ownSide, rulesOf, type RequestKind } from './requestKind'

/** Which warehouses are offered: of what type, and of which customers and shops. */
type Offer = Required<Pick<SelectRequest, 'contactControl' | 'shopControl'>> & { stockTypeId: number }

const ownOffer: Offer = { stockTypeId: -1, contactControl: true, shopControl: true }
const anyShopOffer: Offer = { ...ownOffer, shopControl: false }

/** The warehouses that are offered for a side of a request. */
export function billOffer(side: Side, kind: RequestKind, parameters: Parameters): Offer {
  const isOwn = ownSide(kind, parameters) === side
  if (rulesOf(kind).ownSide)
    return isOwn ? anyShopOffer : { stockTypeId: 0, contactControl: 'out', shopControl: 'byShopWorkProperty' }
  return isOwn
    ? ownOffer
    : { stockTypeId: -1, contactControl: 'out', shopControl: parameters.KC0042 !== '1' && 'byShopWorkProperty' }
}

/** The warehouses for a filter of the list, which must also find what others have requested. */
export function listOffer(
  side: Side,
  kind: RequestKind,
  parameters: Parameters,
  { isStore, isCustomer }: Pick<Scope, 'isStore' | 'isCustomer'>,
): Offer {
  const isOffice = !isStore && !isCustomer
  const isOwn = ownSide(kind, parameters) === side
  if (rulesOf(kind).ownSide)
    return isOwn ? anyShopOffer : { stockTypeId: isOffice ? 0 : -1, contactControl: false, shopControl: false }
  if (isOffice) return anyShopOffer
  return isOwn ? ownOffer : { stockTypeId: -1, contactControl: 'out', shopControl: 'byShopWorkProperty' }
}
