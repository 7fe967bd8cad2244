import { events, usePage } from '@/platform'
import type { OpenBill } from '../../questions/keys'

/**
 * The same bill may be open on another page of this window, for example through the link in a message. Changes made
 * there are shown here as soon as this page is visible. `renew` returns whether the bill was loaded.
 */
export function followOtherPages(bill: OpenBill, renew: () => Promise<boolean>) {
  const { onShow, isShown } = usePage()
  let isOld = false
  async function check() {
    if (!isOld || !isShown.value) return
    isOld = false
    if (!(await renew())) isOld = true
  }
  events.on('billChanged', (changed) => {
    if (changed === bill || changed.id !== bill.id || changed.kind.pageKey !== bill.kind.pageKey) return
    isOld = true
    void check()
  })
  onShow(check)
}
