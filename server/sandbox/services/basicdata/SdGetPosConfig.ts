import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPosSaleOpenPara: () => ({ isOpenRestrictedProduct: false, isOpenPosShowProperty: true }),
})
