import { answer, days, laterDays, list, move, times, writeOff } from '../../guider/bookings'
import { service } from '../../service'

export default service(['guider'], {
  SearchIsFullDayForEmployee: days,
  SerarchMyReservationRecordForEmployee: list,
  SearchChangeEarlierDateForEmployee: laterDays,
  SearchTimesOfDayForEmployee: times,
  TicketChangesByEmployee: move,
  EmployeeFeedback: answer,
  ReservationCodeWriteOff: writeOff,
})
