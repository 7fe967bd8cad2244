import { fitting, like } from '../../engine/list'
import { backgroundOf, cardKinds, cardsOf, findCard, sellCards } from '../../memberSystem/giftCards'
import { paged, refuse, service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetMarketableByScanCode({ input, world }) {
    const giftCard = findCard(world, input.cardCode)
    if (!giftCard) return null
    const { id, giftcardName, money, price, minDenomination, maxDenomination } = giftCard.kind
    return {
      id,
      giftcardName,
      backgroundPicture: backgroundOf(id),
      fixedDenomination: money,
      price,
      collecs: [
        {
          giftcardDetailId: giftCard.id,
          giftcardCode: giftCard.card,
          minDenomination,
          maxDenomination,
          price,
          denomination: money,
        },
      ],
    }
  },
  GetMarketable({ input, world }) {
    const kind = cardKinds.find(({ id }) => id === Number(input.id)) ?? refuse('礼品卡不存在')
    const found = fitting(cardsOf(world, kind), input, {
      searchKey: like('card'),
      cardCodeStart: ({ card }, start) => card >= String(start).toUpperCase(),
      cardCodeEnd: ({ card }, end) => card <= String(end).toUpperCase(),
    })
    return paged(found, input)
  },
  Create: ({ input, world }) => sellCards(world, input),
})
