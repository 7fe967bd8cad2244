import { service } from '../../service'
import { packageForPos, packagePage } from '../../till/packages'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetForPos: ({ input, world }) => packageForPos(world, input.id),
  GetPageForPos: ({ input }) => packagePage(input),
})
