import { branches } from '../world/branches'
import type { World } from '../world'
import { momentOf } from '../world/clock'

/** When, where and by whom something was written off. */
export interface Usage {
  time: string
  shopId: number
  employeeId: number
}

export const shopName = (world: World, shopId: number) =>
  branches(world).find(({ id }) => id === shopId)?.shopName ?? ''

/** Whether a time is within two limits. The last second belongs to the period. */
export const isWithin = (time: string, from: unknown, until: unknown) =>
  (!from || Date.parse(time) >= momentOf(from)) && (!until || Date.parse(time) <= momentOf(until) + 999)
