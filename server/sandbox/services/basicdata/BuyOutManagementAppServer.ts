import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'
import { buyOutSchemes, schemeGoods, schemeOf } from '../../bills/buyOutSchemes'
import { stocks } from '../../world/stocks'

export default service(['ShopTools'], {
  GetBuyOut: ({ input }) =>
    paged(fitting(buyOutSchemes(), input, { buyOutCodeOrName: like('buyOutCode', 'buyOutName') }), input),
  GetBayOutProductById: ({ input, world }) => ({ items: schemeGoods(world, input.id) }),
  GetBayOutStockById({ input, world }) {
    const { stockIds } = schemeOf(input.id)
    return {
      items: stocks(world)
        .filter(({ id }) => stockIds.includes(id))
        .map(({ id, stockCode, stockName }) => ({ stockId: id, stockCode, stockName })),
    }
  },
})
