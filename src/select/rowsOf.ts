import { call, GET_SYSTEM_PARAM } from '@/api'
import { kept } from '@/store'
import { completed, givenRows } from './fullRequest'
import { contactFilter } from './contactFilter'
import type { SelectRequest, SelectRow } from './kept'
import { pageOf } from './recordTypes'

/** The user, as the filters of the select page need them. */
export const whoChooses = () => ({
  platformType: kept.platformType.get(),
  contactId: kept.ContactDetail.get()?.id ?? 0,
  shop: kept.CurrentShop.get(),
  kc0022: async () => (await GET_SYSTEM_PARAM({ ouId: kept.ouId.get() })).KC0022,
})

/** Everything that the select page would offer for a request, where a page begins with all of it. */
export async function rowsOf(asked: SelectRequest): Promise<SelectRow[]> {
  const request = completed(asked)
  const fixed = givenRows(request)
  if (fixed) return fixed
  const ask = request.type === 'get' ? call.get : call.post
  const fields = {
    ...request.params,
    ...(await contactFilter(request, whoChooses())),
    MaxResultCount: 9999,
    SkipCount: 0,
  }
  return pageOf((await ask(request.url as `http${string}`, '', fields)) as SelectRow[]).items
}
