import { grades, priceFor } from '../../memberSystem/people'
import { service, type Fields } from '../../service'
import { atTill } from '../../till/access'

/** The prices for members of a grade. */
export default service(atTill(), {
  RedisAreaVipPrice({ input }) {
    const { discount } = grades.find(({ gradeCode }) => gradeCode === input.gradeCode) ?? { discount: 1 }
    return (input.productInfoDtos as Fields[]).map(({ skuId, retailPrice }) => ({
      skuId,
      areaVipPrice: priceFor({ discount }, retailPrice),
      isVipProjectPrice: false,
    }))
  },
})
