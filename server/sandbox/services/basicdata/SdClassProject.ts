import { paged, service } from '../../service'
import { shifts } from '../../till/tills'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetSdClasss: ({ input }) => paged(shifts, { ...input, maxResultCount: 999 }),
  GetClassListByScope: ({ input }) =>
    paged(
      shifts.filter(({ className, classCode }) => `${classCode}${className}`.includes(input.keyWords ?? '')),
      input,
    ),
})
