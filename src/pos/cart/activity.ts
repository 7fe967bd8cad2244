import type { CartLine } from '../sale/sale'

/** A promotion as the marketing service names it. */
export interface Activity {
  activityId: number
  /** 1 belongs to single goods, 2 to the whole order. */
  activityTypeId: number
  activityCode: string
  activityName: string
  effectiveStart?: string
  effectiveEnd?: string
}

/**
 * The fields for the promotions of a line. Most promotions leave room for a second one, such as that of the whole
 * order.
 */
type Slots = Pick<
  CartLine,
  | 'activiteId'
  | 'activiteTypeId'
  | 'activityCode'
  | 'activityName'
  | 'activiteId1'
  | 'activiteTypeId1'
  | 'activityCode1'
  | 'activityName1'
>

export const firstSlot = (activity?: Activity) => ({
  activiteId: activity?.activityId ?? 0,
  activiteTypeId: activity?.activityTypeId ?? 0,
  activityCode: activity?.activityCode ?? '',
  activityName: activity?.activityName ?? '',
  matchRule: false,
})
export const secondSlot = (activity?: Activity) => ({
  activiteId1: activity?.activityId ?? 0,
  activiteTypeId1: activity?.activityTypeId ?? 0,
  activityCode1: activity?.activityCode ?? '',
  activityName1: activity?.activityName ?? '',
  matchRule1: false,
})

/** A line without promotions. */
export const noActivities = () => ({ ...firstSlot(), ...secondSlot(), swapProductQty: 0 })

export const firstActivity = (line: Slots): Activity | undefined =>
  line.activiteId > 0
    ? {
        activityId: line.activiteId,
        activityTypeId: line.activiteTypeId,
        activityCode: line.activityCode,
        activityName: line.activityName,
      }
    : undefined
export const secondActivity = (line: Slots): Activity | undefined =>
  line.activiteId1 > 0
    ? {
        activityId: line.activiteId1,
        activityTypeId: line.activiteTypeId1,
        activityCode: line.activityCode1,
        activityName: line.activityName1,
      }
    : undefined

export const isSameActivity = (one: Activity | undefined | null, other: Activity | undefined | null) =>
  !!one &&
  !!other &&
  Number(one.activityId) === Number(other.activityId) &&
  Number(one.activityTypeId) === Number(other.activityTypeId)
