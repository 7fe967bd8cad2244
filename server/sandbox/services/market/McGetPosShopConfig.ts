import { service } from '../../service'

/** Promotions of every kind run. */
export default service({
  GetPosSaleOpenPara: () => ({
    isOpenUnique: true,
    isOpenJointGiftActivity: true,
    isOpenBundleActivity: true,
    isOpenWholeActivity: true,
    isOpenGeneralExchActivity: true,
  }),
})
