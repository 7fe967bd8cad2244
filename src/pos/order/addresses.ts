import { call } from '@/api'
import type { SalesOrder } from './salesOrder'

/** Requests whose names no description of the back end gives. Only the sandbox has answered them so far. */
export const orderCalls = {
  /** A number for a new order. */
  billCode: () => call.post<string>('retailPort', 'SdPosOrder/GetBillCode?billCodeTpye=1', undefined, { quiet: true }),
  /** Without an answer the order may have been made all the same. */
  create: (body: SalesOrder) => call.post<{ id: number; billCode: string }>('retailPort', 'SdPosOrder/Create', body, { quiet: true, timeout: 20_000 }),
}
