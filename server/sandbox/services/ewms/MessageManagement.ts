import { guideOf } from '../../guider/guides'
import { latestFirst, talkAsked, talkRow, talksOf } from '../../guider/talks'
import { paged, refuse, service } from '../../service'

export default service(['guider'], {
  GetEmployeeAll(request) {
    const { input, world } = request
    const talks = latestFirst(talksOf(world, guideOf(request).id)).filter(({ customer }) =>
      customer.name.includes(input.searchKey ?? ''),
    )
    return paged(talks.map(talkRow), input)
  },
  /** The latest first. */
  Get(request) {
    const talk = talkAsked(request, request.input.user2) ?? refuse('会话不存在')
    return paged(
      [...talk.messages].reverse().map(({ type, content, time }) => ({ type, content, createdTime: time })),
      request.input,
    )
  },
})
