import type { Parameters } from '@/api'
import { stored } from '@/platform'
import type { RequestHeader } from './request'
import type { SalesQuestion } from './salesAndInv/salesAndInv'

/** The header, for the page that shows all of it; changed, it comes back. */
export const setApplicationMainDataStorage = stored<{
  data: RequestHeader
  isModifiable: boolean
  defaParams: {
    from: string
    /** The other side is the shop's one partner. */
    ifShopQueryAssignment: boolean
    systemParams: Parameters
  }
}>('setApplicationMainDataStorage', { in: 'session', until: 'signOut' })
export const setApplicationMainDataBack = stored<Partial<RequestHeader>>('setApplicationMainDataBack', {
  in: 'session',
  until: 'signOut',
})
/** The two warehouses whose sales and stock are looked at, and whether the request takes what is typed there. */
export const salesInvConfig = stored<{
  question: SalesQuestion
  outStockName: string
  inStockName: string
  isModifiable: boolean
}>('salesInvConfig', { in: 'session', until: 'signOut' })
