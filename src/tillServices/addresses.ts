import { call } from '@/api'
import { till } from '@/pos/sale'

/** Not agreed on with the back end yet. Only the sandbox has answered these. */
export const serviceCalls = {
  /** All cards of a sale, or none. */
  sellGiftCards: (sale: object) =>
    call.post('crmPort', 'CrmGiftCardSalesOrderManagement/Create', sale, { quiet: true, timeout: 30_000 }),
  /** Takes a top-up back from its member's account. The money comes out of this till's drawer, and of its shift. */
  reverseTopUp(billNo: string) {
    const { counterId, cashierId, shiftId: posShiftId } = till()
    const body = { billNo, counterId, cashierId, posShiftId }
    return call.post('crmPort', 'MemberRechargeManagement/Reversal', body, { quiet: true })
  },
}
