import { call } from '@/api'
import type { OrderHeader } from './order'

export const orderPath = (method: string) => `InvStockcountManagement/${method}`

/** The header as the back end has it now. */
export const askHeader = (id: number) => call.get<OrderHeader>('inventoryPort', orderPath('Get'), { id })
