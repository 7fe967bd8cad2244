import type { World } from '../world'

/** The first counter of each shop also has a menu, in its own order: drinks, cake and presents. */
export const classes = [
  { id: 1, className: '饮品', productIds: [1031, 1030, 1032, 1033] },
  { id: 3, className: '点心', productIds: [1034] },
  { id: 2, className: '送礼', productIds: [1026, 1018, 1021, 1023] },
]

const day = '2000-01-01T'

/** Both counters take orders by code; the second accepts them by itself and calls guests by pickup code. They are open all day. */
export const counterFood = (counterId: number) => ({
  id: 71,
  appId: 'wx-demo',
  receiveMsgTemplate: 'taken',
  prepareMsgTemplate: 'ready',
  isAutomatic: counterId % 10 === 2,
  businessStatus: 1,
  startTime: `${day}00:00:00`,
  endTime: `${day}23:59:59`,
  isOrderTimeoutReminder: true,
  orderMinute: 5,
  isPrepareTimeoutReminder: true,
  prepareMinute: 10,
  mealPickupRule: counterId % 10 === 2 ? 1 : null,
  productRangRule: 2,
  productClassList: [],
  posProductClassList: counterId % 10 === 1 ? classes.map(({ id, className }) => ({ id, className })) : [],
})

export const menuClass = (id: number) => classes.find((one) => one.id === id)?.productIds ?? []

interface TagGroup {
  taggroupName: string
  tags: { id: number; tagName: string }[]
}

/** Tags that a cashier must choose for each sale, one of every group. The demo shops have a group that is still empty. */
export const orderTags = (world: Pick<World, 'keep'>) =>
  world.keep('orderTags', (): TagGroup[] => [{ taggroupName: '客户来源', tags: [] }])
