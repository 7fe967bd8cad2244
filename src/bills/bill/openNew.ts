import { tellFailure } from '@/components'
import { withLoading } from '@/platform'
import type { Bill, BillHeader } from './kind'

/**
 * Begins a new bill with what `begin` asks for. Nobody can choose anything before that has come: it would be written over the
 * choice. A bill that isn't fresh keeps what was chosen before a reload.
 */
export async function openNew<H extends BillHeader>(bill: Bill<H>, begin: (isFresh: boolean) => Promise<unknown>) {
  try {
    await withLoading(bill.t('loading', '加载中'), async () => begin(await bill.isFresh()))
  } catch (error) {
    tellFailure((bill.failed = error))
  }
}
