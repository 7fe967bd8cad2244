import { call, isUnanswered } from '@/api'
import type { MenuUrl } from './kinds'
import { requestKinds } from './kinds'
import { requestLines, type RequestLine } from './lines'

/** New goods of a request, as they are sent. */
export interface NewLine {
  id: number
  skuId: number
  reqQty: number
  screenId?: number
  [field: string]: unknown
}
const isSame = (one: Pick<NewLine, 'skuId' | 'screenId'>, other: Pick<RequestLine, 'skuId' | 'screenId'>) =>
  Number(one.skuId) === Number(other.skuId) && Number(one.screenId || 0) === Number(other.screenId || 0)

/**
 * Puts goods onto a saved request. Each has its place there only once: after a save without an answer the request tells
 * whether they have arrived, and nothing is added a second time.
 */
export function lineAdder(menuUrl: MenuUrl, id: number) {
  const { service, listing } = requestKinds[menuUrl]
  let isUnsure = false

  /** What of it is still to be sent: a quantity that was changed since goes to the line that is there. */
  async function open(lines: NewLine[]) {
    const held = await requestLines(listing, id)
    return lines.flatMap((line) => {
      const known = held.find((other) => isSame(line, other))
      return Number(known?.reqQty) === line.reqQty ? [] : [{ ...line, id: known?.id ?? 0 }]
    })
  }
  return async (lines: NewLine[]) => {
    const reqObjLst = isUnsure ? await open(lines) : lines
    if (!reqObjLst.length) return
    try {
      isUnsure = true
      await call.post('storeterminal', `${service}/AddOrUpdateReqDtl`, { reqObjLst, id })
      isUnsure = false
    } catch (error) {
      if (!isUnanswered(error)) isUnsure = false
      if (!isUnsure || (await open(lines)).length) throw error
    }
  }
}
