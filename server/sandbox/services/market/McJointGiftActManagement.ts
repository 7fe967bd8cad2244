import { service } from '../../service'
import { jointGifts } from '../../till/promotions/activities'
import { currentJointGifts } from '../../till/promotions/prices'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetMcJointGiftActs: () => currentJointGifts().map(({ withoutPoints: _withoutPoints, ...gift }) => gift),
  ActivityVerify({ input }) {
    const gift = jointGifts.find((one) => one.id === Number(input.checkActInfoDto.acitId))
    const bars = input.dischargeIntegralAmount > 0 && gift?.withoutPoints
    return bars ? { code: 1, message: `${gift.activityName} 不可与积分同时使用` } : { code: 0, message: '' }
  },
})
