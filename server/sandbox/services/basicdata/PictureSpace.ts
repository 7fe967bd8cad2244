import { examples } from '../../chain/renovationExamples'
import { paged, service } from '../../service'

export default service(['chainApplications'], {
  GetFilesOfPictureSpace: ({ input }) => paged(Number(input.spaceId) === 17 ? examples : [], input),
})
