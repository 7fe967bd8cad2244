import type { usePage } from '@/platform'
import { cachedDataKey, clearCurrentCachedData } from './goods/scanCache'
import type { Bill, BillHeader } from './kind'
import type { LineChanges } from './line'
import { reloadChanged } from './reloadChanged'

/** The bill is saved under this id, with these changes: what was sent is not sent again, even if the bill can't be loaded now. */
export async function became<H extends BillHeader>(
  bill: Bill<H>,
  page: ReturnType<typeof usePage>,
  id: number,
  { areScans }: LineChanges,
) {
  if (areScans) clearCurrentCachedData(cachedDataKey(bill))
  if (id !== bill.id) page.rename({ id })
  bill.id = bill.header.id = id
  bill.lines = bill.lines.filter((line) => line.rowStatus !== 'del')
  for (const line of bill.lines) delete line.rowStatus
  Object.assign(bill, {
    isModify: false,
    isDtlModify: false,
    delUniqueIdData: [],
    savedQty: NaN,
    version: bill.version + 1,
  })
  await reloadChanged(bill)
}
