import { catalogue } from '../../world/catalogue'
import { service } from '../../service'
import { requestCalls } from '../../storeTerminal/requestService'
import { propReq } from '../../storeTerminal/requests'

const { find, methods } = requestCalls(propReq)

export default service(['APP-StoreTerminal'], {
  ...methods,
  GetReqDtlSkuIdLst: (request) => find(request, request.input.propMatReqId).lines.map((line) => line.skuId),
  GetProductIds: (request) =>
    find(request, request.input.id).lines.map((line) => catalogue(request.world).sku(line.skuId).productId),
})
