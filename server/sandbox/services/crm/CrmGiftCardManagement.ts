import { fitting, like, pageOf } from '../../engine/list'
import { backgroundOf, cardKinds } from '../../memberSystem/giftCards'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  /** Returns no total, so an empty page means the end of the list. */
  GetAllToBeReviewed({ input }) {
    const { items } = pageOf(
      fitting(cardKinds, input, { searchKey: like('giftcardName') }),
      input,
      ({ prefix: _prefix, colour: _colour, count: _count, ...kind }) => ({
        ...kind,
        backgroundPicture: backgroundOf(kind.id),
      }),
    )
    return { items }
  },
})
