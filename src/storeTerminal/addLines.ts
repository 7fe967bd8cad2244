import { call, showError } from '@/api'
import { useAttempt } from '@/changes'
import { withLoading } from '@/platform'
import { requestKinds, type MenuUrl } from './kinds'
import { isSameGoods, requestLines } from './lines'
import { useStoreTexts } from './texts'

/** New goods for a request, as they are sent. */
export interface NewLine {
  id: number
  skuId: number
  reqQty: number
  screenId?: number
  [field: string]: unknown
}

/**
 * Adds goods to a saved request, in which each can have only one line. After a try without an answer, the request shows whether they
 * were added, so that nothing is added twice. Returns whether all of them are there; otherwise the user has been informed.
 */
export function useLineAdder(menuUrl: MenuUrl, id: number) {
  const t = useStoreTexts()
  const { service, listing } = requestKinds[menuUrl]

  /**
   * The lines that still have to be sent. If a quantity was changed after an earlier try, it is saved in the existing
   * line.
   */
  async function lacking(lines: NewLine[]) {
    const held = await requestLines(listing, id)
    return lines.flatMap((line) => {
      const known = held.find((other) => isSameGoods(line, other))
      return Number(known?.reqQty) === line.reqQty ? [] : [{ ...line, id: known?.id ?? 0 }]
    })
  }
  const adding = useAttempt<NewLine[], boolean>({
    name: `requestLines:${menuUrl}:${id}`,
    find: async (lines) => ((await lacking(lines)).length ? 'missing' : { result: true }),
    t,
  })

  return async (lines: NewLine[]) => {
    const isAgain = !!adding.open.value
    if ((await adding.settle()) === 'open') return false
    const rest = isAgain ? await withLoading(t('checking', '正在核对'), () => lacking(lines)).catch(showError) : lines
    if (!rest?.length) return !!rest
    const added = await adding.send(
      () => rest,
      async (reqObjLst) => {
        await call.post('storeterminal', `${service}/AddOrUpdateReqDtl`, { reqObjLst, id })
        return true
      },
    )
    return !!added
  }
}
