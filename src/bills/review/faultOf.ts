import type { Translate } from '@/api'
import { toast } from '@/platform'
import type { Bill, BillFault, BillHeader } from '../bill/kind'

/** The first thing that keeps a bill from being saved. */
export function faultOf<H extends BillHeader>({
  kind,
  header,
  lines,
  t,
}: Pick<Bill<H>, 'kind' | 'header' | 'lines' | 't'>): BillFault | undefined {
  const fault = kind.check(header, lines, t)
  return typeof fault === 'string' ? { text: fault } : fault
}

/**
 * Whether the bill can be saved. If not, the user is told why, and the message stays at its field until the fault is
 * corrected.
 */
export function isSound<H extends BillHeader>(bill: Bill<H>) {
  bill.fault = faultOf(bill)
  if (bill.fault) toast(bill.fault.text)
  return !bill.fault
}

/** Whether the bill names its warehouse. A bill that was made of another one may lack it: its header has never been saved. */
export function hasWarehouse({ header, t }: { header: { stockId: number | '' }; t: Translate }) {
  if (!header.stockId) toast(t('PleaseSelectWarehouseName', '请选择仓库名称！'))
  return !!header.stockId
}
