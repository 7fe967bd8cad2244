import { events, usePage } from '@/platform'
import type { OpenBill } from '../../questions/keys'

/**
 * The same bill may be open on another page of this window, such as by a message's link. What is changed there is shown here as
 * soon as this page is seen. `renew` answers whether the bill has come.
 */
export function followOtherPages(bill: OpenBill, renew: () => Promise<boolean>) {
  const { onShow, shown } = usePage()
  let isOld = false
  async function check() {
    if (!isOld || !shown.value) return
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
