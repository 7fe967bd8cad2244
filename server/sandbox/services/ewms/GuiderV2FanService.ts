import { customersOf, fanOf } from '../../guide/customers'
import { guideOf } from '../../guide/guides'
import { paged, service } from '../../service'

export default service({
  /** Who follows the chain and is no member yet. */
  Search(request) {
    const { input, world } = request
    const { sex = [], subscribeTimeBegin, subscribeTimeEnd, subscribeTime, adAreaLevel2, adAreaLevel3 } = input
    const searchTxt = String(input.searchTxt ?? '')
    const found = customersOf(world, guideOf(request).id).filter(
      (fan) =>
        !fan.id &&
        (!adAreaLevel2 || adAreaLevel2 === '浙江省') &&
        (!adAreaLevel3 || adAreaLevel3 === '杭州市') &&
        (!subscribeTime || fan.joined <= subscribeTime) &&
        [fan.name, fan.mobile].some((text) => text.includes(searchTxt)) &&
        (!sex.length || sex.includes(fan.sex)) &&
        (!subscribeTimeBegin || fan.joined >= subscribeTimeBegin) &&
        (!subscribeTimeEnd || fan.joined <= subscribeTimeEnd),
    )
    return paged(found.map(fanOf), input)
  },
})
