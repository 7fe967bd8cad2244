import { call } from '@/api'
import { readDate } from '@/common'
import type { TargetEntry } from './entries'
import type { Head } from './headRows'

interface Plan {
  id: number
  tacticName: string
}
/** An organisation's own targets are spread by the plans for sales. */
const typeOf = ({ keyId }: TargetEntry) => keyId || 1

/** Plans for spreading such a target over the month. */
export const plansOf = async ({ ouId, shopId, year, month }: Head, entry: TargetEntry) =>
  (await call.post<Plan[] | null>('settlementPort', 'ScTargetShareTactic/ShopGetTargetShare', {
    ouId,
    opAreaId: 0,
    shopId,
    year,
    month,
    targetTypeId: typeOf(entry),
  })) ?? []

/** The weight of each day that a plan names, by its number in the month. Of several, the last one counts. */
export async function weightsOf(plan: number, entry: TargetEntry) {
  const rows = await call.post<{ targetDate: string; targetValue: number }[] | null>(
    'settlementPort',
    'ScTargetShareTactic/ShopGetTargetShareDtl',
    { targetId: plan, targetType: typeOf(entry), seq: 0 },
  )
  return new Map((rows ?? []).map(({ targetDate, targetValue }) => [readDate(targetDate).getDate(), targetValue]))
}
