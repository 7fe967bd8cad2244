import { navigateForPad } from '@/components'
import { device, pages, type usePage } from '@/platform'
import type { ListContext, ListKind } from './kind'

/** The pages of a list's records, which open beside it on a tablet. */
export function useRecordPages<Q extends object, Row extends object>(
  kind: ListKind<Q, Row>,
  page: ReturnType<typeof usePage>,
  context: ListContext,
  can: (right: string) => boolean,
) {
  const urlOf = (address: string) => `/${address.replace(/^\//, '')}`
  const rightPane = () => pages.root.top?.panes.get('right')
  /** Whether this list was itself opened beside another list. It then stays open below its records. */
  const isBeside = () => rightPane() === page.stack
  const open = (address: string) =>
    navigateForPad(isBeside() ? 'to' : 'reset', { url: urlOf(address), control: 'right' })
  const idOf = (row: Row) => kind.idOf?.(row) ?? (row as { id?: number }).id
  /** The address of a row's page, without the leading slash. Open pages have it in this form, so their rows can be highlighted. */
  const addressOf = (row?: Row) => kind.detail?.(row ? Number(idOf(row)) : 0, context, row)?.replace(/^\//, '')

  const pageBeside = () => rightPane()?.top

  /** The query whose first record was opened, the search in it, and the last search, which may have found nothing. */
  let [shownQuery, shownSearch, lastSearch] = ['', '', '']
  /**
   * On a tablet, opens the first record of each new query beside the list, unless the user has opened something meanwhile. A
   * search that finds nothing, or is cleared, changes nothing there: otherwise the next scan would count on another
   * customer's bill. Unsaved work is only replaced by a search result, and after a question: a user who searches continues
   * with that result.
   */
  function showFirst(
    row: Row | undefined,
    queryJson: string,
    pageBefore: ReturnType<typeof pageBeside>,
    search: string,
  ) {
    if (!device.isPad || isBeside() || !kind.detail || kind.opensFirst === false) return
    const isSearchCleared = !search && !!lastSearch
    lastSearch = search
    if (shownQuery === queryJson || (search && !row)) return
    // After a reload, the record that was open is restored, so no other record is opened.
    const isRestored = !shownQuery && !page.stack.host && pageBeside()
    const isHeld = search === shownSearch && !!rightPane()?.holdsUnsaved()
    ;[shownQuery, shownSearch] = [queryJson, search]
    // After a reload in a larger window the pages of the phone's layout still cover the list.
    if (!page.isShown.value || isSearchCleared || isRestored || isHeld || pageBeside() !== pageBefore) return
    if (row) open(addressOf(row)!)
    else if (kind.add && can('Create') && addressOf()) open(addressOf()!)
  }

  return { urlOf, open, idOf, addressOf, pageBeside, showFirst }
}
