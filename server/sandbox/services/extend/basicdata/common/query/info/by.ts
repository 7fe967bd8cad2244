import { asked } from '../../../../../../chain/answers'
import { relativesOf } from '../../../../../../chain/goodsKinds'
import { service } from '../../../../../../service'

export default service(['chainApplications'], { model: asked(({ body }) => relativesOf((body as number[])[0])) })
