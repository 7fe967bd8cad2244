import { specs } from '../../masterData/dictionaries'
import { Plain, service } from '../../service'

export default service({ GetSpecTree: () => new Plain([{ id: 0, specName: '规格', children: specs }]) })
