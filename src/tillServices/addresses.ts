import { call } from '@/api'
import { till } from '@/pos/sale'

/** Not agreed on with the back end yet. Only the sandbox has answered these. */
export const serviceCalls = {
  /** Sells either all cards of a sale, or none. */
  sellGiftCards: (sale: object) =>
    call.post('crmPort', 'CrmGiftCardSalesOrderManagement/Create', sale, { quiet: true, timeout: 30_000 }),
  /** Reverses a top-up on its member's account. The money is paid from this till's drawer, and counts in its shift. */
  reverseTopUp(billNo: string) {
    const { counterId, cashierId, shiftId: posShiftId } = till()
    const body = { billNo, counterId, cashierId, posShiftId }
    return call.post('crmPort', 'MemberRechargeManagement/Reversal', body, { quiet: true })
  },
}
