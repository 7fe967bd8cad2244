import { updatedNow } from '../../book/salesByTime'
import {
  daysOrMonths,
  slots,
  slotTotals,
  totals,
  weekdays,
  weekdayTotals,
  weeks,
  weekTotals,
} from '../../book/timeSlots'
import { service } from '../../service'

export default service(['APPBI'], {
  GetBiStoreTimeOuTotal: (request) => totals(request),
  GetBiStoreTimeSlotReport: slots,
  GetBiStoreDayOrMonthReport: daysOrMonths,
  GetBiStoreWeetReport: weeks,
  GetBiStoreDayOrWeetDtlReport: weekdays,
  GetBiStoreTimeSlotReportTotal: slotTotals,
  GetBiStoreDayOrMonthReportTotal: (request) => totals(request),
  GetBiStoreWeetReportTotal: weekTotals,
  GetBiStoreWeetDtlReportTotal: weekdayTotals,
  GetUpdateDateTime: updatedNow,
})
