import { anyCase, type Fields, type Request } from '../service'
import { shopsAsked, spanAsked } from './requestedShops'

const list = (value: unknown) =>
  String(value ?? '')
    .split(',')
    .filter(Boolean)
    .map(Number)

/** Reads the conditions of a report that is defined on the server. They are texts, with commas in lists. */
export function conditionsAsked({ input, ...request }: Request) {
  const conditions = anyCase(input.queryCondition ?? {})
  return {
    asked: conditions,
    idsOf: (name: string) => list(conditions[name]),
    shops: shopsAsked({
      ...request,
      input: { ouIds: list(conditions.ou_id), shopIds: list(conditions.shop_id) } as Fields,
    }),
    ...spanAsked(conditions, 'bill_date_start', 'bill_date_end'),
  }
}
