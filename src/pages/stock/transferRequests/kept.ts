import type { Parameters } from '@/api'
import { stored } from '@/platform'
import type { RequestHeader } from './request'
import type { SalesQuestion } from './salesAndInv/salesAndInv'

/** The header, for the page that shows all its fields and returns it when it has changed. */
export const setApplicationMainDataStorage = stored<{
  data: RequestHeader
  isModifiable: boolean
  defaParams: {
    from: string
    /** Whether the other side is the shop's only partner. */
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
