import { properties } from '../../bills/purchase/inquiries'
import { service } from '../../service'

export default service({ GetAllBasPropertyByCurrent: () => properties.map(({ of: _of, ...property }) => property) })
