import { call, ServerError, type ServicePrefix } from '@/api'
import { BlockedError } from '@/components'
import { useScope } from '@/store'
import { asker, placeMissing } from '../whose/asker'
import { ownShopIdsAmong } from '../whose/ownShops'

/** The fields of a question that say whose sales it is about. A field whose name ends with "s", or that holds a list, gets a list. */
export interface Lock {
  shop?: string
  customer?: string
  /** The fields for warehouses, in reports that need them. For users who work in a shop, they are set to the shop's own warehouse. */
  stock?: string[]
}
/**
 * The organisation's name, for the question of a user who works in a shop: the report has put the shop's name there, to show
 * it as the title. A list of names stays as it is.
 */
const ouNameField = (question: { ouName?: unknown }) =>
  asker().isStore && 'ouName' in question && !Array.isArray(question.ouName) ? { ouName: useScope().ouName } : {}
const idField = (question: object, field: string, id: number) => ({
  [field]: field.endsWith('s') || Array.isArray((question as Record<string, unknown>)[field]) ? [id] : id,
})

function inOwnStock(question: object, fields: string[]) {
  const { isStore, shop } = asker()
  if (!isStore) return question
  if (!shop?.stockId) throw new ServerError('当前用户没有仓库')
  return {
    ...question,
    ...ouNameField(question),
    ...Object.fromEntries(
      fields.map((field) => [
        field,
        Array.isArray((question as Record<string, unknown>)[field]) ? [shop.stockId] : shop.stockId,
      ]),
    ),
  }
}

/** The question, restricted to the user's own shop, customer or warehouse, whatever it contained before. */
export function locked(
  question: object,
  { shop = 'shopId', customer = 'customerSupplierId', stock }: Lock = {},
): object {
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  if (stock) return inOwnStock(question, stock)
  const { isStore, isCustomer, shop: ownShop, customerId } = asker()
  if (!isStore && !isCustomer) return question
  const [field, id] = isStore ? [shop, ownShop!.id] : [customer, customerId]
  return { ...question, ...ouNameField(question), ...idField(question, field, id) }
}

interface Options {
  signal?: AbortSignal
  /** "open" for figures that everybody may see, such as the stock of other shops. */
  lock?: Lock | 'open'
}

/** For a report whose question has no field for a customer, so it is restricted to the customer's shops. */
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
    { ...question, [field]: await ownShopIdsAmong((question as Record<string, number[]>)[field]) },
    { signal },
  )

/** Requests a report. All reports go through here, so that no filter, search page or address can show other users' figures. */
export const askReport = async <Answer>(
  service: ServicePrefix,
  path: string,
  question: object,
  { signal, lock }: Options = {},
) => call.post<Answer>(service, path, lock === 'open' ? question : locked(question, lock), { signal })
