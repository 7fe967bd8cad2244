import { service } from '../../service'
import { candidates } from '../../wholesale/candidates'
import { change } from '../../wholesale/kinds'
import { saleMethods } from '../../wholesale/methods'

export default service(['WholesaleApp'], {
  ...saleMethods(change, { lines: 'saleSoChangeDtls', query: 'GetSaleSoChangeDtlList', id: 'soChangeId' }),
  ...candidates(change),
})
