import { service } from '../../service'
import { atTill } from '../../till/access'

/** Promotions of every kind run. */
export default service(atTill(), {
  GetPosSaleOpenPara: () => ({
    isOpenUnique: true,
    isOpenJointGiftActivity: true,
    isOpenBundleActivity: true,
    isOpenWholeActivity: true,
    isOpenGeneralExchActivity: true,
  }),
})
