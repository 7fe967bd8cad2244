import { service } from '../../service'
import { brands } from '../../world/goods'

/** Every shop sells all brands. */
export default service({ GetAlls: () => brands.map(({ id, brandCode, brandName }) => ({ brandId: id, brandCode, brandName })) })
