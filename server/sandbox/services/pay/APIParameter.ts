import { service } from '../../service'
import { atTill } from '../../till/access'

/** Which gateways a shop's wallets go through: the first binds each counter to a number of its own. */
export default service(atTill(), {
  CheakPayFastPayDetailInfo: () => [
    { payTypeId: 2, payPlatformId: 5, merchantNo: 'M1', subMerchantNo: 'S1' },
    { payTypeId: 3, payPlatformId: 1 },
    { payTypeId: 16, payPlatformId: 16 },
    { payTypeId: 16, payPlatformId: 10 },
  ],
})
