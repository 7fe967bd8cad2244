import { paged, service } from '../../service'
import { shifts } from '../../till/tills'

export default service({
  GetSdClasss: ({ input }) => paged(shifts, { ...input, maxResultCount: 999 }),
  GetClassListByScope: ({ input }) =>
    paged(
      shifts.filter(({ className, classCode }) => `${classCode}${className}`.includes(input.keyWords ?? '')),
      input,
    ),
})
