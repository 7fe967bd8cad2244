import { call } from '@/api'
import { completed, givenRows } from './fullRequest'
import type { SelectRequest, SelectRow } from './kept'
import { pageOf } from './recordTypes'

const maxRows = 6

/** The rows of a choice that fits into a sheet; undefined when there are more, none, or they could not be loaded. */
export async function fewRows(asked: SelectRequest): Promise<SelectRow[] | undefined> {
  const request = completed(asked)
  if (request.multiple || !request.immediateChoose) return undefined
  const fixed = givenRows(request)
  // A list that can be searched is longer.
  if (!fixed && (request.queryKey || !request.url)) return undefined
  const rows = fixed ?? (await load(request))
  return rows.length && rows.length <= maxRows ? rows : undefined
}

async function load({ type, url, params }: SelectRequest) {
  const ask = type === 'get' ? call.get : call.post
  try {
    return pageOf(
      await ask(url as `http${string}`, '', { ...params, MaxResultCount: 40, SkipCount: 0 }, { quiet: true }),
    ).items
  } catch {
    // The select page requests them again, and shows the error.
    return []
  }
}
