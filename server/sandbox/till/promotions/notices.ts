import type { World } from '../../world'
import { promotionOf } from './activities'

const remarks = {
  501: '吊牌价不变，结算时自动打折。',
  503: '每买一条运动裤，可换购棉袜或棒球帽一件。',
}
const notices = (world: Pick<World, 'keep'>) =>
  Object.entries(remarks).flatMap(([activityId, remark], index) => {
    const promotion = promotionOf(world, activityId)
    if (!promotion) return []
    const { activityName, activityCode, activityTypeId, effectiveStart, effectiveEnd, exchange } = promotion
    return {
      id: index + 1,
      activityId: promotion.activityId,
      activityName,
      activityCode,
      activityTypeId,
      effectiveStart,
      effectiveEnd,
      remark,
      applyProductModel: 1,
      exchapplyProductModel: exchange ? 1 : 0,
    }
  })

/** Who has confirmed which notice. The manager has confirmed the first ones. */
export const seen = (world: Pick<World, 'keep'>) =>
  world.keep('seenNotices', () => new Set(notices(world).map(({ id }) => `${id}/1002`)))

export const unconfirmedNotices = (world: World, employeeId: number) =>
  notices(world).filter(({ id }) => !seen(world).has(`${id}/${employeeId}`))
