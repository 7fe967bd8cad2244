import { ref } from 'vue'
import { call, ServerError, showError, type Translate } from '@/api'
import { serverTime } from '@/common'
import { depositTotals, knowsMembers } from '@/members'
import { till } from '@/pos/sale'
import { handoversOfShift, ofThisShift, takenSince } from '@/pos/shift'
import { moment, newHandover, withDeposits, type Handover, type PaymentLine } from './handover'

type Sales = Pick<Handover, 'sdPosShiftHandoverCashierDtos' | 'sdPosShiftHandoverCounterDtos'> & {
  sdPosShiftHandoverPaymentDtlDto: PaymentLine[] | null
}

/** The takings of the shift since the last handover, with what members have paid in. */
export function useTakings(params: Handover, view: { isWithoutMembers: boolean }, t: Translate) {
  /** The handover that this shift has already. */
  const known = ref<Pick<Handover, 'id' | 'billCode' | 'cashierName'>>()
  /** From when on the takings count. They end with `saleDate`, when they were asked for. */
  const since = ref<Date>()

  async function GetMemberData(from: Date, until: Date) {
    try {
      if (!(await knowsMembers())) throw new ServerError(t('noMemberConfiguration', '会员配置信息未查到'))
      const deposits = await depositTotals({
        beginDate: moment(from),
        endDate: moment(until),
        posShiftId: till().shiftId,
      })
      view.isWithoutMembers = false
      return deposits
    } catch (error) {
      showError(error)
      view.isWithoutMembers = true
      return []
    }
  }

  /** Reads the takings. With `mayBeSilent` a member system that gave no answer isn't waited for once more. */
  async function getReceiptData(mayBeSilent = false) {
    const { ouId, shopId, shiftCode, shiftId } = till()
    const earlier = await handoversOfShift()
    const from = (since.value = takenSince(earlier))
    known.value = ofThisShift(earlier)
    const now = serverTime()
    const sales = await call.post<Sales>('retailPort', 'SdPosShiftHandover/GetPosSaleData', {
      ouId,
      shopId,
      ClassCode: shiftCode,
      classId: shiftId,
      saleTIme: moment(from),
    })
    const own = newHandover()
    const filled = <Row>(lines: Row[] | null | undefined, otherwise: Row[]) => (lines?.length ? lines : otherwise)
    Object.assign(params, {
      saleDate: now.toISOString(),
      sdPosShiftHandoverPaymentDtlDtos: withDeposits(
        sales.sdPosShiftHandoverPaymentDtlDto ?? [],
        mayBeSilent && view.isWithoutMembers ? [] : await GetMemberData(from, now),
      ),
      sdPosShiftHandoverCashierDtos: filled(sales.sdPosShiftHandoverCashierDtos, own.sdPosShiftHandoverCashierDtos),
      sdPosShiftHandoverCounterDtos: filled(sales.sdPosShiftHandoverCounterDtos, own.sdPosShiftHandoverCounterDtos),
    })
  }

  return { since, known, getReceiptData }
}
