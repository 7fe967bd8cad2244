import { storage, usePage } from '@/platform'
import type { SelectRequest, SelectRow, TreeSelectRequest } from './keys'

storage.place('session', 'selectSetting', 'selectResult')

/** Takes what was picked: one row, or with `multiple` several. */
type Taker = (rows: SelectRow[]) => unknown

/**
 * Lets the user pick records on a page of their own: `const { pick } = usePicks({ stock: ([stock]) => … })`, then
 * `pick({ key: 'stock', control: 'stock' })`. Any part of a page may ask, under keys of its own: each takes only the
 * answers to these.
 */
export function usePicks(takers: Record<string, Taker>) {
  const { onShow, openWith } = usePage()
  onShow(() => {
    const answer = storage.get('selectResult')
    if (!answer || !Object.keys(takers).includes(answer.key)) return
    storage.remove('selectResult')
    return takers[answer.key]([answer.data].flat() as SelectRow[])
  })

  function ask(selectSetting: SelectRequest | TreeSelectRequest, page: string) {
    // An answer that nobody has taken belongs to no later question.
    storage.remove('selectResult')
    return openWith({ selectSetting }, page)
  }
  return {
    pick: (request: SelectRequest) => ask(request, '/pages/inv/select/select'),
    pickInTree: (request: TreeSelectRequest) => ask(request, '/pages/mobilePOS/base/selectTree/selectTree'),
  }
}
