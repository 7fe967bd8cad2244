import { pickUpsOf } from '../../../../../../../../chain/settings'
import { service } from '../../../../../../../../service'

export default service(['quickSettings'], { query: pickUpsOf })
