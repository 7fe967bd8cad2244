import { service } from '../../service'
import { cloudShops, schemeOf } from '../../till/cloud'

export default service({
  GetByShop: ({ input, world }) => schemeOf(world, Number(input.shopId)),
  GetCloudShopDropDown: ({ world }) => cloudShops(world),
})
