import { openNew, type Bill } from '@/bills/bill'
import { patch } from '@/common'
import { BlockedError } from '@/components'
import type { usePage } from '@/platform'
import { GET_FINANCE_OU_BY_SALE_OU } from './masterData'
import type { SaleHeader } from './saleHeader'

/** Loads a bill, or starts a new one: first with the organisation whose settings apply, then with `more`. */
export async function openBill(
  bill: Bill<SaleHeader>,
  { query }: Pick<ReturnType<typeof usePage>, 'query'>,
  more?: () => Promise<unknown>,
) {
  if (bill.id) return void (await bill.loadData())
  // A message may link to a bill by its code. Such a link opens no bill, and must not open a new one.
  const isUnknown = Number.isNaN(query.number('id')) && !!query.text('id')
  bill.failed = isUnknown && new BlockedError(['noSuchBill', '没有找到这张单据'], 'back', 'empty')
  if (isUnknown) return
  await openNew(bill, async (isFresh) => {
    if (isFresh) patch(bill.header, await GET_FINANCE_OU_BY_SALE_OU(bill.header))
    if ((await bill.getSystemParams()) && isFresh) await more?.()
  })
}
