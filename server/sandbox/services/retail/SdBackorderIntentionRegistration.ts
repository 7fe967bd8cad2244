import { next } from '../../engine/bills'
import { members } from '../../memberSystem/people'
import { service, type Fields } from '../../service'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'

/** What members would have bought. One of them waits since last week. */
const wishes = (world: World) =>
  world.keep('wishes', () => {
    const [{ cardCode, mobile, memberName }] = members(world)
    const [sku] = catalogue(world).skus
    return [{ id: 1, ouId: 3, shopId: 11, mbCardCode: cardCode, mobile, memberName, skuId: sku.skuId, qty: 1, remark: '', intentionStatus: 1, createdTime: new Date(Date.now() - 7 * 86_400_000).toISOString() }] as Fields[]
  })

export default service({
  Update({ body, world }) {
    for (const wish of body as Fields[]) {
      const known = wishes(world).find(({ id }) => id === wish.id)
      if (known) Object.assign(known, wish)
      else wishes(world).push({ ...wish, id: next(world, 'wish', 2), createdTime: new Date().toISOString() })
    }
    return true
  },
  GetBackorderIntention({ input, world }) {
    const open = wishes(world).filter((wish) => wish.mbCardCode === input.memberCard && wish.intentionStatus === 1 && (input.shopIds as unknown[]).map(Number).includes(wish.shopId))
    return open.map((wish) => {
      const { productName, specName } = catalogue(world).sku(wish.skuId)
      return { ...wish, productName, skuSpecValue: specName }
    })
  },
})
