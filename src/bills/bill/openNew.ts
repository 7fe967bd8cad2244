import { tellFailure } from '@/components'
import { StoppedWaiting, withLongLoading } from '@/platform'
import type { Bill, BillHeader } from './kind'

/**
 * Starts a new bill with the defaults that `begin` loads. Nothing can be chosen until they arrive, since they would
 * overwrite the choice. A user who doesn't want to wait can go back. A bill that isn't fresh keeps what was chosen
 * before a reload.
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
