import { call, showError } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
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
  async function linesToSend(lines: NewLine[]) {
    const existingLines = await requestLines(listing, id)
    return lines.flatMap((line) => {
      const existingLine = existingLines.find((other) => isSameGoods(line, other))
      return Number(existingLine?.reqQty) === line.reqQty ? [] : [{ ...line, id: existingLine?.id ?? 0 }]
    })
  }
  const adding = useAttempt<NewLine[], boolean>({
    name: `requestLines:${menuUrl}:${id}`,
    find: async (lines) => ((await linesToSend(lines)).length ? 'missing' : { result: true }),
    t,
  })

  return async (lines: NewLine[]) => {
    const isAgain = !!adding.open.value
    if ((await adding.settle()) === 'open') return false
    const unsentLines = isAgain
      ? await withLoading(t('checking', '正在核对'), () => linesToSend(lines)).catch(showError)
      : lines
    if (!unsentLines?.length) return !!unsentLines
    const added = await adding.send(
      () => unsentLines,
      async (reqObjLst) => {
        await call.post('storeterminal', `${service}/AddOrUpdateReqDtl`, { reqObjLst, id })
        refreshSet()
        return true
      },
    )
    return !!added
  }
}
