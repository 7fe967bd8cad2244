import { grades } from '../../memberSystem/people'
import { gradeRule } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service(['MPOS', 'Report', 'APPBI', 'guider'], {
  Get: ({ input }) => ({ id: Number(input.id), ...gradeRule }),
  GetMemberGradeList: () => grades.map(({ gradeId: id, gradeCode, gradeName }) => ({ id, gradeCode, gradeName })),
})
