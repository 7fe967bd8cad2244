import { among, fitting, like } from '../../engine/list'
import { paged, refuse, service } from '../../service'
import type { Shop } from '../../world/shops'

/** What the till wants to know beside it. */
const withArea = (shop: Shop) => ({ ...shop, opAreaId: 1, opAreaCode: 'HZ' })

export default service({
  GetAllForSelect({ input, world }) {
    return paged(fitting(world.shops, input, { searchKey: like('shopName', 'shopCode'), stockIds: among('stockId') }).map(withArea), input)
  },
  GetBasBanks: () => [
    { id: 1, bankAccount: '6222 0212 0001 8888', bankName: '工商银行杭州人民路支行' }, { id: 2, bankAccount: '6217 0015 4000 6666', bankName: '建设银行杭州西湖支行' },
  ],
  Get({ input, world }) {
    const shop = world.shops.find((other) => other.id === Number(input.id)) ?? refuse('店铺不存在')
    return {
      ...withArea(shop), shopFullname: `示范零售${shop.shopName}`, shopAddress: `杭州市${shop.shopName.replace('店', '')} 1 号`, phone: '0571-88880000', mobile: '13800138000',
      openingDate: '2020-05-01T00:00:00.000Z', longitude: 120.16, latitude: 30.25, shopPropertys: [],
    }
  },
  GetCurrentUserShop: ({ user, world }) => world.shops.filter((shop) => user.shopIds.includes(shop.id)),
})
