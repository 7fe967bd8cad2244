import { paged, service } from '../../service'

export default service({
  GetAllForSelect({ input, world }) {
    const text = String(input.searchKey ?? '')
    return paged(world.shops.filter((shop) => shop.shopName.includes(text) || shop.shopCode.includes(text)), input)
  },
  GetCurrentUserShop: ({ user, world }) => world.shops.filter((shop) => user.shopIds.includes(shop.id)),
})
