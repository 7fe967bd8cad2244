import { call, ServerError, type ServicePrefix } from '@/api'
import { asker } from './asker'

/** The fields of a question that say whose sales it is about. One that ends with "s" takes a list. */
export interface Lock {
  shop?: string
  customer?: string
}
const filled = (field: string, id: number) => ({ [field]: field.endsWith('s') ? [id] : id })

/** The question with its asker's own shop or customer, whatever else it says. */
export function locked(question: object, { shop = 'shopId', customer = 'customerSupplierId' }: Lock = {}): object {
  const { isStore, isCustomer, shop: own, customerId } = asker()
  if (!isStore && !isCustomer) return question
  const id = isStore ? own?.id : customerId
  // Without one, the question would be about everybody.
  if (!id) throw new ServerError(isStore ? '当前用户没有店铺' : '当前用户没有客户')
  return { ...question, ...filled(isStore ? shop : customer, id) }
}

interface Options {
  signal?: AbortSignal
  lock?: Lock
}

/** Asks a report. All reports do it here, so that no filter, search page or address lifts the lock. */
export const askReport = async <Answer>(service: ServicePrefix, path: string, question: object, { signal, lock }: Options = {}) =>
  call.post<Answer>(service, path, locked(question, lock), { signal })
