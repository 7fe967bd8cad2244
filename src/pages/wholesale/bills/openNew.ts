import type { Bill } from '@/bills/bill'
import { tellFailure } from '@/components'
import { withLoading } from '@/platform'
import { GET_FINANCE_OU_BY_SALE_OU } from './masterData'
import type { SaleHeader } from './saleHeader'

/** Begins a new bill: with whoever keeps the books of its organisation, whose settings it goes by, and then with `more`. */
export async function openNew(bill: Bill<SaleHeader>, more?: () => Promise<unknown>) {
  // After a reload its user has chosen already.
  const isFresh = !bill.isModify
  try {
    await withLoading(bill.t('loading', '加载中'), async () => {
      if (isFresh) Object.assign(bill.header, await GET_FINANCE_OU_BY_SALE_OU(bill.header))
      if ((await bill.getSystemParams()) && isFresh) await more?.()
    })
  } catch (error) {
    tellFailure((bill.failed = error))
  }
}
