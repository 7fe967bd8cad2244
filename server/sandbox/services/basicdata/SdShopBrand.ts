import { service } from '../../service'
import { brandBook } from '../../masterData/dictionaries'

/** Every shop sells all brands. */
export default service('everybody', {
  GetAlls: ({ world }) =>
    brandBook
      .rows(world)
      .filter(({ status }) => Number(status))
      .map(({ id, brandCode, brandName }) => ({ brandId: id, brandCode, brandName })),
})
