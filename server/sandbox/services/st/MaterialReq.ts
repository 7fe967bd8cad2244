import { service } from '../../service'
import { requestCalls } from '../../storeTerminal/requestService'
import { materialReq } from '../../storeTerminal/requests'
import { supplies } from '../../world/shopEquipment'

const { find, methods } = requestCalls(materialReq)
/** Materials with a printed motif can be requested again with another one. */
const hasScreens = (skuId: number) =>
  supplies
    .find((supply) => supply.skuId === skuId)
    ?.basProductPropertyRpcDtos.some(
      (value) => value.propertyId_PropertyCode === 'hmglwl' && value.propertyValueCode === '1',
    )

export default service(['APP-StoreTerminal'], {
  ...methods,
  GetSkuIds(request) {
    const skuIds = [...new Set(find(request, request.input.id).lines.map((line) => line.skuId))]
    return Number(request.input.isScreen) ? skuIds.filter((skuId) => !hasScreens(skuId)) : skuIds
  },
})
