import { call, ServerError, type ServicePrefix } from '@/api'
import { BlockedError } from '@/components'
import { useScope } from '@/store'
import { asker, placeMissing } from './asker'
import { ownAmong } from './ownShops'

/** The fields of a question that say whose sales it is about. One that ends with "s" takes a list, and so does one that holds a list. */
export interface Lock {
  shop?: string
  customer?: string
  /** Those that say in which warehouses instead: whoever works in a shop reads his own alone. */
  stock?: string[]
}
/** Whoever works in a shop reads its name above his reports. What they are asked names the organisation. */
const named = (question: object) => (asker().isStore && 'ouName' in question ? { ouName: useScope().ouName } : {})
const filled = (question: object, field: string, id: number) => ({
  [field]: field.endsWith('s') || Array.isArray((question as Record<string, unknown>)[field]) ? [id] : id,
})

function inOwnStock(question: object, fields: string[]) {
  const { isStore, shop } = asker()
  if (!isStore) return question
  if (!shop?.stockId) throw new ServerError('当前用户没有仓库')
  return {
    ...question,
    ...named(question),
    ...Object.fromEntries(
      fields.map((field) => [
        field,
        Array.isArray((question as Record<string, unknown>)[field]) ? [shop.stockId] : shop.stockId,
      ]),
    ),
  }
}

/** The question with its asker's own shop, customer or warehouse, whatever else it says. */
export function locked(
  question: object,
  { shop = 'shopId', customer = 'customerSupplierId', stock }: Lock = {},
): object {
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  if (stock) return inOwnStock(question, stock)
  const { isStore, isCustomer, shop: own, customerId } = asker()
  if (!isStore && !isCustomer) return question
  const [field, id] = isStore ? [shop, own!.id] : [customer, customerId]
  return { ...question, ...named(question), ...filled(question, field, id) }
}

interface Options {
  signal?: AbortSignal
  /** "open" is what all may read, such as the stock of other shops. */
  lock?: Lock | 'open'
}

/** Asks a report whose question knows no customer: his lock is the list of his shops, in the field that names shops. */
export const askOfShops = async <Answer>(
  service: ServicePrefix,
  path: string,
  question: object,
  signal?: AbortSignal,
  field = 'shopIds',
) =>
  call.post<Answer>(
    service,
    path,
    { ...question, [field]: await ownAmong((question as Record<string, number[]>)[field]) },
    { signal },
  )

/** Asks a report. All reports do it here, so that no filter, search page or address lifts the lock. */
export const askReport = async <Answer>(
  service: ServicePrefix,
  path: string,
  question: object,
  { signal, lock }: Options = {},
) => call.post<Answer>(service, path, lock === 'open' ? question : locked(question, lock), { signal })
