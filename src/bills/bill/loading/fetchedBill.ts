import { patch } from '@/common'
import { requireRecord } from '@/components'
import type { Bill, BillHeader, LinePage } from '../kind'
import { linesToBegin } from '../../lines/allLines'
import { asLoaded } from '../../lines/asLoaded'
import type { useOwnChanges } from '../saving/ownChanges'
import type { useSeenBill } from '../saving/seenBill'

/** A bill as its service has it, with its first lines. */
export interface FetchedBill<H> {
  header: H
  lines: LinePage
}

/** What the user has read of the bill, and what was typed. Both must know of everything that is loaded. */
export interface UserWork<H extends BillHeader> {
  seen: ReturnType<typeof useSeenBill<H>>
  unsavedChanges: ReturnType<typeof useOwnChanges<H>>
}

/** Fetches header and lines in parallel. Fails if a colleague has deleted the bill. */
export async function fetchBill<H extends BillHeader>({ kind, id }: Bill<H>): Promise<FetchedBill<H>> {
  const [header, lines] = await Promise.all([kind.fetchHeader(id), linesToBegin(kind, id)])
  return { header: requireRecord(header), lines }
}

/**
 * Puts the bill on its page as the service has it. Unsaved changes are gone then: to keep them, call
 * `unsavedChanges.take` before. The caller also loads the settings, since the bill may belong to another organisation now.
 */
export function showFetched<H extends BillHeader>(
  bill: Bill<H>,
  { header, lines }: FetchedBill<H>,
  { seen, unsavedChanges }: UserWork<H>,
) {
  const { items, totalCount, totalQty, totalAmount = 0, totals = {} } = lines
  patch(bill, {
    header,
    lines: asLoaded(bill.kind, items),
    totalCount,
    totals,
    totalQty,
    savedQty: totalQty,
    savedAmount: totalAmount,
    isModify: false,
    isDtlModify: false,
    delUniqueIdData: [],
    version: bill.version + 1,
  })
  unsavedChanges.noteLoaded()
  if (bill.version === 1) seen.show()
  else seen.reloaded()
}
