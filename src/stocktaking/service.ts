import { call } from '@/api'
import { requireRecord } from '@/components'
import type { OrderHeader } from './order'

export const orderPath = (method: string) => `InvStockcountManagement/${method}`

/** The header as the back end has it now. */
export const askHeader = async (id: number, options?: object) =>
  requireRecord(await call.get<OrderHeader | null>('inventoryPort', orderPath('Get'), { id }, options))
