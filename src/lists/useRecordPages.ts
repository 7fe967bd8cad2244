import { navigateForPad } from '@/components'
import { device, pages, type usePage } from '@/platform'
import type { ListContext, ListKind } from './kind'

/** The pages of a list's records, which a tablet shows beside it. */
export function useRecordPages<Q extends object, Row extends object>(
  kind: ListKind<Q, Row>,
  page: ReturnType<typeof usePage>,
  context: ListContext,
  can: (right: string) => boolean,
) {
  const urlOf = (address: string) => `/${address.replace(/^\//, '')}`
  /** A list that was itself opened beside another stays below its records. */
  const isBeside = () => pages.root.top?.panes.get('right') === page.stack
  const open = (address: string) =>
    navigateForPad(isBeside() ? 'to' : 'reset', { url: urlOf(address), control: 'right' })
  const idOf = (row: Row) => kind.idOf?.(row) ?? (row as { id?: number }).id
  /** As an open page has it, which begins without a slash: so its row is marked. */
  const addressOf = (row?: Row) => kind.detail?.(row ? Number(idOf(row)) : 0, context, row)?.replace(/^\//, '')

  const beside = () => pages.root.top?.panes.get('right')?.top

  /** A tablet shows the first record of each new question beside the list, unless the user has opened something meanwhile. */
  let shownFor = ''
  function showFirst(row: Row | undefined, question: string, before: ReturnType<typeof beside>) {
    if (!device.isPad || isBeside() || !kind.detail || kind.opensFirst === false || shownFor === question) return
    // After a reload what stood there is there again.
    const isBack = !shownFor && !page.stack.host && page.pane('right').top
    shownFor = question
    if (isBack || beside() !== before) return
    if (row) open(addressOf(row)!)
    else if (kind.add && can('Create') && addressOf()) open(addressOf()!)
  }

  return { urlOf, open, idOf, addressOf, beside, showFirst }
}
