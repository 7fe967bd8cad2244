import { customersOf, fanOf, type Customer } from '../../guider/customers'
import { guideOf } from '../../guider/guides'
import { paged, service } from '../../service'

export default service(['guider'], {
  /** Followers of the chain who are not members yet. */
  Search(request) {
    const { input, world } = request
    const { sex = [], subscribeTimeBegin, subscribeTimeEnd, subscribeTime, adAreaLevel2, adAreaLevel3 } = input
    const searchTxt = String(input.searchTxt ?? '')
    // All of them live in one city.
    if ((adAreaLevel2 && adAreaLevel2 !== '浙江省') || (adAreaLevel3 && adAreaLevel3 !== '杭州市'))
      return paged([], input)
    const isCalled = ({ name, mobile }: Customer) => [name, mobile].some((text) => text.includes(searchTxt))
    const joinedThen = ({ joined }: Customer) =>
      (!subscribeTimeBegin || joined >= subscribeTimeBegin) &&
      [subscribeTime, subscribeTimeEnd].every((until) => !until || joined <= until)
    const found = customersOf(world, guideOf(request).id).filter(
      (fan) => !fan.id && isCalled(fan) && (!sex.length || sex.includes(fan.sex)) && joinedThen(fan),
    )
    return paged(found.map(fanOf), input)
  },
})
