import { headCount, membersByDay, newMemberGraph, salesByDay, salesByMonth } from '../../book/memberCentre'
import { service } from '../../service'

export default service(['APPBI'], {
  GetHeadCount: headCount,
  GetSalesByDay: salesByDay,
  GetSalesByMonth: salesByMonth,
  GetSalesMemberByDay: membersByDay,
  GetNewMemberGraph: newMemberGraph,
})
