import { fitting, like, pageOf } from '../../engine/list'
import { backgroundOf, cardKinds } from '../../memberSystem/giftCards'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetAllToBeReviewed: ({ input }) =>
    pageOf(
      fitting(cardKinds, input, { searchKey: like('giftcardName') }),
      input,
      ({ prefix: _prefix, colour: _colour, count: _count, ...kind }) => ({
        ...kind,
        backgroundPicture: backgroundOf(kind.id),
      }),
    ),
})
