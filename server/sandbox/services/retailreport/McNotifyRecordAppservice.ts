import { fitting, like } from '../../engine/list'
import { paged, service, type Request } from '../../service'
import { exchangeGoods, goodsOf, listedSku } from '../../till/promotions/goodsList'
import { atTill } from '../../till/access'

const page = (rows: ReturnType<typeof listedSku>[], { input }: Request) =>
  paged(
    fitting(rows, input, { productCode: like('productCode'), productName: like('productName') }).filter(
      (row) => !input.isInventory || row.invQty > 0,
    ),
    input,
  )

export default service(atTill(), {
  QueryProduct: (request) => page(goodsOf(request.world, request.input.activityId), request),
  QueryExchProduct: (request) => page(exchangeGoods(request.world, request.input.activityId), request),
})
