import { service } from '../../service'
import { packageForPos, packagePage } from '../../till/packages'

export default service({
  GetForPos: ({ input, world }) => packageForPos(world, input.id),
  GetPageForPos: ({ input }) => packagePage(input),
})
