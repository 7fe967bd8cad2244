import type { WalkQuestion } from '@/reports/levels'
import { utcBounds } from '@/reports/question'
import { asker } from '@/reports/whose'
import { useScope } from '@/store'

/** The first query: the current month, for all areas or for the user's own shop. */
export function beginning(): WalkQuestion {
  const { ouId, ouName } = useScope()
  const { isStore, shop } = asker()
  return {
    level: isStore ? 'shop' : 'areas',
    days: 'thisMonth',
    ouIds: [ouId],
    ouName,
    ...(isStore && { shop: { id: shop?.id ?? 0, name: shop?.name ?? '' } }),
  }
}
export function timeFields({ days }: Pick<WalkQuestion, 'days'>) {
  const [startTime, endTime] = utcBounds(days)
  return { startTime, endTime }
}
/** A page as these two services want it. */
export const asPage = ({ skip, take }: { skip: number; take: number }) => ({ SkipCount: skip, MaxResultCount: take })

export interface Area {
  opAreaId: number
  opAreaName: string
  areaParentId: number
  areaParentName?: string
  isAreaParent: boolean
}
export const areaOf = ({ opAreaId, opAreaName, areaParentId, isAreaParent }: Area) => ({
  id: opAreaId,
  name: opAreaName,
  parentId: areaParentId,
  isParent: isAreaParent,
})
