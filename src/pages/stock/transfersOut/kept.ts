import type { Parameters } from '@/api'
import type { TransferHeader } from '@/bills/bill'
import { stored } from '@/platform'

/** The header, for the page that shows all its fields and returns it when it has changed. */
export const setInventoryPageStorage = stored<{
  data: TransferHeader
  isModifiable: boolean
  defaParams: { systemParams: Parameters }
}>('setInventoryPageStorage', { in: 'session', until: 'signOut' })
export const setInventoryPageBack = stored<Partial<TransferHeader>>('setInventoryPageBack', {
  in: 'session',
  until: 'signOut',
})
