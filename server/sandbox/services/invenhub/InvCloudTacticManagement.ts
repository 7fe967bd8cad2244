import { service } from '../../service'
import { cloudShops, schemeOf } from '../../till/cloudStock'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetByShop: ({ input, world }) => schemeOf(world, Number(input.shopId)),
  GetCloudShopDropDown: ({ world }) => cloudShops(world),
})
