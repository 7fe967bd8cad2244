import { service } from '../../service'
import { atTill } from '../../till/access'

/** The gateways of a shop's wallets. The first one needs a number for each counter. */
export default service(atTill(), {
  CheakPayFastPayDetailInfo: () => [
    { payTypeId: 2, payPlatformId: 5, merchantNo: 'M1', subMerchantNo: 'S1' },
    { payTypeId: 3, payPlatformId: 1 },
    { payTypeId: 16, payPlatformId: 16 },
    { payTypeId: 16, payPlatformId: 10 },
  ],
})
