import { ref } from 'vue'
import { call, ServerError, showError, type Translate } from '@/api'
import { isSame } from '@/changes'
import { patch, serverTime } from '@/common'
import { depositTotals, knowsMembers } from '@/members'
import { endOfDay, openDay, till, type OpenDay } from '@/pos/sale'
import { endDays, endOfHandover, handoversSince, coversDay, lastHandoverOf, lastSecond } from '@/pos/shift'
import { moment, newHandover, withDeposits, without, type Handover, type PaymentLine } from './handover'

type Sales = Pick<Handover, 'sdPosShiftHandoverCashierDtos' | 'sdPosShiftHandoverCounterDtos'> & {
  sdPosShiftHandoverPaymentDtlDto: PaymentLine[] | null
}

/** What a shift took on one day, since that day's last handover, with what members have paid in. */
export function useTakings(
  { login, day }: Pick<OpenDay, 'login' | 'day'>,
  params: Handover,
  view: { isWithoutMembers: boolean },
  t: Translate,
) {
  /** The handover that this day has already. */
  const coveringHandover = ref<Pick<Handover, 'id' | 'billCode' | 'cashierName'>>()
  /** The start of the period that the takings cover, and its end if the day is over. */
  const span = ref<{ since: Date; until?: Date }>()
  const { ouId, shopId, shiftCode, shiftId } = till(login)

  async function GetMemberData(from: Date, until: Date) {
    try {
      if (!(await knowsMembers())) throw new ServerError(t('noMemberConfiguration', '会员配置信息未查到'))
      const deposits = await depositTotals({
        beginDate: moment(from),
        endDate: moment(until),
        posShiftId: shiftId,
      })
      view.isWithoutMembers = false
      return deposits
    } catch (error) {
      showError(error)
      view.isWithoutMembers = true
      return []
    }
  }

  const salesSince = (from: Date) =>
    call.post<Sales>('retailPort', 'SdPosShiftHandover/GetPosSaleData', {
      ouId,
      shopId,
      ClassCode: shiftCode,
      classId: shiftId,
      saleTIme: moment(from),
    })
  const takenSince = async (from: number) => (await salesSince(new Date(from))).sdPosShiftHandoverPaymentDtlDto ?? []
  /**
   * Whether the service ignores the time of day, and returns the takings of the whole day. Then its takings since the
   * day's last millisecond differ from those after the day (`behind`).
   */
  const readsDays = async (behind: PaymentLine[]) => !isSame(await takenSince(endOfDay(day) - 1), behind)

  /** Reads the takings. With `mayBeSilent` a member system that gave no answer isn't waited for once more. */
  async function getReceiptData(mayBeSilent = false) {
    const shiftDay = openDay(login, day)
    const lastHandover = lastHandoverOf(shiftDay, await handoversSince(shiftDay))
    const from = new Date(lastHandover ? endOfHandover(lastHandover) : day)
    const now = serverTime()
    const isOver = now.getTime() >= endOfDay(day)
    const until = isOver ? new Date(lastSecond(day)) : now
    const sales = await salesSince(from)
    let takings = sales.sdPosShiftHandoverPaymentDtlDto ?? []
    // The service takes no end time. Takings after midnight are in the next day's handover.
    const takingsAfterDay = isOver ? await takenSince(endOfDay(day)) : []
    if (takingsAfterDay.length && !(await readsDays(takingsAfterDay))) takings = without(takings, takingsAfterDay)
    const deposits = mayBeSilent && view.isWithoutMembers ? [] : await GetMemberData(from, until)
    const lines = withDeposits(takings, deposits)

    const isCovered = lastHandover && coversDay(lastHandover, shiftDay)
    const needsHandover = isCovered
      ? lines.length && !(await readsDays(takingsAfterDay))
      : lines.length || view.isWithoutMembers
    coveringHandover.value = needsHandover ? undefined : lastHandover
    if (coveringHandover.value) endDays(shiftDay)
    span.value = { since: from, until: isOver ? until : undefined }
    const defaults = newHandover(login)
    const filled = <Row>(rows: Row[] | null | undefined, otherwise: Row[]) => (rows?.length ? rows : otherwise)
    patch(params, {
      saleDate: until.toISOString(),
      sdPosShiftHandoverPaymentDtlDtos: lines,
      sdPosShiftHandoverCashierDtos: filled(
        sales.sdPosShiftHandoverCashierDtos,
        defaults.sdPosShiftHandoverCashierDtos,
      ),
      sdPosShiftHandoverCounterDtos: filled(
        sales.sdPosShiftHandoverCounterDtos,
        defaults.sdPosShiftHandoverCounterDtos,
      ),
    })
  }

  return { span, coveringHandover, getReceiptData }
}
