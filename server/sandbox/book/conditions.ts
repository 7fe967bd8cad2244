import { anyCase, type Fields, type Request } from '../service'
import { shopsAsked, spanAsked } from './asked'

const list = (value: unknown) =>
  String(value ?? '')
    .split(',')
    .filter(Boolean)
    .map(Number)

/** Reads the conditions of a report that is defined on the server. They are texts, with commas in lists. */
export function conditionsAsked({ input, ...request }: Request) {
  const asked = anyCase(input.queryCondition ?? {})
  return {
    asked,
    idsOf: (name: string) => list(asked[name]),
    shops: shopsAsked({ ...request, input: { ouIds: list(asked.ou_id), shopIds: list(asked.shop_id) } as Fields }),
    ...spanAsked(asked, 'bill_date_start', 'bill_date_end'),
  }
}
