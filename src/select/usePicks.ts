import { showError, useTexts } from '@/api'
import { usePage, withLoading, wording } from '@/platform'
import { chooseInSheet } from './chooseInSheet'
import { completed, isSelected } from './fullRequest'
import { fewRows } from './fewRows'
import { selectResult, selectSetting, type SelectRequest, type SelectRow, type TreeSelectRequest } from './kept'
import { titleOf } from './titleOf'

/** Called with the chosen rows: one, with `multiple` several, and none when the choice was cleared. */
type Taker = (rows: SelectRow[]) => unknown

/**
 * Lets the user choose records: `const { pick } = usePicks({ stock: ([stock]) => … })`, then
 * `pick({ key: 'stock', control: 'stock' })`. Several parts of a page can use it with different keys: each only gets the answers to
 * its own.
 */
export function usePicks(takers: Record<string, Taker> | (() => Record<string, Taker>)) {
  const allTakers = () => (typeof takers === 'function' ? takers() : takers)
  const { onShow, openWith } = usePage()
  const t = useTexts('ShopTools')
  /**
   * Passes a choice to the page, which may request data for it. The screen is blocked until the data has arrived, and errors
   * are shown.
   */
  async function take(key: string, rows: SelectRow[]) {
    try {
      await withLoading('加载中', async () => allTakers()[key](rows))
    } catch (error) {
      showError(error)
    }
  }
  onShow(() => {
    const answer = selectResult.get()
    if (!answer || !Object.keys(allTakers()).includes(answer.key)) return
    selectResult.remove()
    return take(answer.key, [answer.data].flat() as SelectRow[])
  })

  function ask(request: SelectRequest | TreeSelectRequest, page: string) {
    // An old answer that was never taken must not belong to the next question.
    selectResult.remove()
    return openWith(selectSetting, request, page)
  }
  return {
    /** A few rows to choose one from are shown in a sheet, not on a page. */
    async pick(request: SelectRequest) {
      const rows = await withLoading('加载中', () => fewRows(request))
      if (!rows) return ask(request, request.page ?? '/pages/inv/select/select')
      const fullRequest = completed(request)
      const { leftProp = '', rightProp = '' } = fullRequest
      const choices = rows.map((row) => ({
        name: wording.value(String(row[rightProp] ?? row[leftProp])),
        note: fullRequest.noteProp
          ? String(row[fullRequest.noteProp] ?? '')
          : fullRequest.notes?.[String(row[fullRequest.selectKey])],
      }))
      const choice = await chooseInSheet(
        titleOf(fullRequest, t),
        choices,
        rows.findIndex((row) => isSelected(fullRequest, row)),
        request.mayEmpty ? t('Clear', '清除') : undefined,
      )
      if (choice !== undefined) await take(request.key, choice < 0 ? [] : [rows[choice]])
    },
    pickInTree: (request: TreeSelectRequest) => ask(request, '/pages/mobilePOS/base/selectTree/selectTree'),
  }
}
