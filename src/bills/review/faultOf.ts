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
