import { service } from '../../service'
import { atTill } from '../../till/access'

/** All kinds of promotions are switched on. */
export default service(atTill(), {
  GetPosSaleOpenPara: () => ({
    isOpenUnique: true,
    isOpenJointGiftActivity: true,
    isOpenBundleActivity: true,
    isOpenWholeActivity: true,
    isOpenGeneralExchActivity: true,
  }),
})
