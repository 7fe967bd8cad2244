import { among, fitting, like } from '../../engine/list'
import { paged, service } from '../../service'

export default service({
  GetAllForSelect({ input, world }) {
    return paged(fitting(world.shops, input, { searchKey: like('shopName', 'shopCode'), stockIds: among('stockId') }), input)
  },
  GetCurrentUserShop: ({ user, world }) => world.shops.filter((shop) => user.shopIds.includes(shop.id)),
})
