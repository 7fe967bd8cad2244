import type { World } from '../../world'
import { promotions } from './activities'

const of = (id: number, activityId: number, remark: string) => {
  const { activityName, activityCode, activityTypeId, effectiveStart, effectiveEnd, exchange } = promotions.find(
    (one) => one.activityId === activityId,
  )!
  return {
    id,
    activityId,
    activityName,
    activityCode,
    activityTypeId,
    effectiveStart,
    effectiveEnd,
    remark,
    applyProductModel: 1,
    exchapplyProductModel: exchange ? 1 : 0,
  }
}
const notices = [of(1, 501, '吊牌价不变，结算时自动打折。'), of(2, 503, '每买一条运动裤，可换购棉袜或棒球帽一件。')]

/** Who has confirmed which notice. The manager has confirmed the first ones. */
export const seen = (world: Pick<World, 'keep'>) =>
  world.keep('seenNotices', () => new Set(notices.map(({ id }) => `${id}/1002`)))

export const openNotices = (world: World, employeeId: number) =>
  notices.filter(({ id }) => !seen(world).has(`${id}/${employeeId}`))
