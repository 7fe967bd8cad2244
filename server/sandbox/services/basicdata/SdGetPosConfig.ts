import { service } from '../../service'

export default service({ GetPosSaleOpenPara: () => ({ isOpenRestrictedProduct: false, isOpenPosShowProperty: true }) })
