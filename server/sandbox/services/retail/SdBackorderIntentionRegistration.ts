import { shopsAsked, spanAsked } from '../../book/requestedShops'
import { next } from '../../engine/bills'
import { among, fitting, like, readList } from '../../engine/list'
import { members } from '../../memberSystem/people'
import { paged, refuse, service, type Fields } from '../../service'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'

/** Goods that members wanted to buy. One has waited for a jacket for five days. */
const wishes = (world: World) =>
  world.keep('wishes', () => {
    const [{ cardCode, mobile, memberName }] = members(world)
    const sku = catalogue(world).skus.find(({ productName }) => productName === '防风冲锋衣')!
    return [
      {
        id: 1,
        ouId: 3,
        shopId: 11,
        mbCardCode: cardCode,
        mobile,
        memberName,
        skuId: sku.skuId,
        qty: 1,
        remark: '',
        intentionStatus: 1,
        createdTime: new Date(Date.now() - 5 * 86_400_000).toISOString(),
      },
    ] as Fields[]
  })

/** A registration with the names of its goods and its shop. */
function wishRow(world: World, wish: Fields): Fields {
  const { productName, productCode, barcode, specName } = catalogue(world).sku(wish.skuId)
  return {
    ...wish,
    productName,
    productCode,
    barCode: barcode,
    skuSpecValue: specName,
    shopIdName: world.shops.find(({ id }) => id === Number(wish.shopId))?.shopName ?? '',
  }
}

export default service(['Report', 'MPOS'], {
  GetAll(request) {
    const { input, world } = request
    const shopIds = new Set(
      shopsAsked({ ...request, input: { ouIds: input.ouId, shopIds: input.shopId, customerId: input.customerId } }).map(
        ({ id }) => id,
      ),
    )
    const { from, until } = spanAsked(input, 'regisStartTIme', 'regisEndTIme')
    const rows = wishes(world)
      .filter(
        ({ shopId, createdTime }) =>
          shopIds.has(Number(shopId)) && Date.parse(createdTime) >= from && Date.parse(createdTime) <= until,
      )
      .map((wish) => wishRow(world, wish))
    const rules = {
      memberMobile: like('mobile'),
      memberName: like('memberName'),
      productName: like('productName'),
      productCode: like('productCode'),
      barCode: like('barCode'),
      intentionStatus: among('intentionStatus'),
    }
    return paged(fitting(rows, input, rules).reverse(), input)
  },
  Update(request) {
    const { body, world } = request
    const ownShopIds = new Set(shopsAsked({ ...request, input: {} }).map(({ id }) => id))
    const changes = (body as Fields[]).map((wish) => ({ wish, known: wishes(world).find(({ id }) => id === wish.id) }))
    // Changes all registrations or none. Users may only change those of their shops, and can't move them to others.
    if (changes.some(({ wish, known }) => ![wish, known ?? wish].every(({ shopId }) => ownShopIds.has(Number(shopId)))))
      refuse('您不能修改该店铺的登记')
    for (const { wish, known } of changes) {
      if (known) Object.assign(known, wish)
      else wishes(world).push({ ...wish, id: next(world, 'wish', 2), createdTime: new Date().toISOString() })
    }
    return true
  },
  GetBackorderIntention({ input, world }) {
    const { shopIds } = input
    const cards = readList(input.memberCard, 'memberCard')
    const openWishes = wishes(world).filter(
      (wish) =>
        cards.includes(wish.mbCardCode) &&
        wish.intentionStatus === 1 &&
        (shopIds as unknown[]).map(Number).includes(wish.shopId),
    )
    return openWishes.map((wish) => wishRow(world, wish))
  },
})
