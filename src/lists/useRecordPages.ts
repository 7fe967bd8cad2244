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
  /** A list that was itself opened beside another one stays open below its records. */
  const isBeside = () => pages.root.top?.panes.get('right') === page.stack
  const open = (address: string) =>
    navigateForPad(isBeside() ? 'to' : 'reset', { url: urlOf(address), control: 'right' })
  const idOf = (row: Row) => kind.idOf?.(row) ?? (row as { id?: number }).id
  /** Without the leading slash, like the address of an open page, so that its row can be highlighted. */
  const addressOf = (row?: Row) => kind.detail?.(row ? Number(idOf(row)) : 0, context, row)?.replace(/^\//, '')

  const beside = () => pages.root.top?.panes.get('right')?.top

  /** On a tablet, opens the first record of each new query beside the list, unless the user has opened something meanwhile. */
  let shownFor = ''
  function showFirst(row: Row | undefined, question: string, before: ReturnType<typeof beside>) {
    if (!device.isPad || isBeside() || !kind.detail || kind.opensFirst === false || shownFor === question) return
    // After a reload the record that was open before is restored.
    const isBack = !shownFor && !page.stack.host && page.pane('right').top
    shownFor = question
    if (isBack || beside() !== before) return
    if (row) open(addressOf(row)!)
    else if (kind.add && can('Create') && addressOf()) open(addressOf()!)
  }

  return { urlOf, open, idOf, addressOf, beside, showFirst }
}
