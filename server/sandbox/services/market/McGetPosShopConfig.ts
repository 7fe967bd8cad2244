import { service } from '../../service'

/** No promotion runs, so that the till needn't ask. */
export default service({
  GetPosSaleOpenPara: () => ({
    isOpenUnique: true, isOpenJointGiftActivity: false, isOpenBundleActivity: false, isOpenWholeActivity: false, isOpenGeneralExchActivity: false,
  }),
})
