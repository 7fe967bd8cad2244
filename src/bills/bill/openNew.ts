import { tellFailure } from '@/components'
import { StoppedWaiting, withLongLoading } from '@/platform'
import type { Bill, BillHeader } from './kind'

/**
 * Begins a new bill with what `begin` asks for. Nobody can choose anything before that has come: it would be written over the
 * choice. Whoever doesn't want to wait for it goes back. A bill that isn't fresh keeps what was chosen before a reload.
 */
export async function openNew<H extends BillHeader>(bill: Bill<H>, begin: (isFresh: boolean) => Promise<unknown>) {
  try {
    await withLongLoading(bill.t('loading', '加载中'), bill.isFresh().then(begin))
  } catch (error) {
    bill.failed = error
    if (error instanceof StoppedWaiting) await bill.leave()
    else tellFailure(error)
  }
}
