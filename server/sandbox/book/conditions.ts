import { anyCase, type Fields, type Request } from '../service'
import { shopsAsked, spanAsked } from './asked'

const list = (value: unknown) =>
  String(value ?? '')
    .split(',')
    .filter(Boolean)
    .map(Number)

/** What a report that is defined on the server is asked: its conditions are texts, lists with commas between their values. */
export function conditionsAsked({ input, ...request }: Request) {
  const asked = anyCase(input.queryCondition ?? {})
  return {
    asked,
    idsOf: (name: string) => list(asked[name]),
    shops: shopsAsked({ ...request, input: { ouIds: list(asked.ou_id), shopIds: list(asked.shop_id) } as Fields }),
    ...spanAsked(asked, 'bill_date_start', 'bill_date_end'),
  }
}
