import { chainMasterData } from '@/chain'
import { settings } from '@/api'
import type { Place, RoleType } from '@/dashboards'

interface Area {
  id: number
  areaName: string
  childItems?: Area[] | null
}
interface Company {
  id: number
  ouName: string
  children?: Company[] | null
}
const ofArea = ({ id, areaName, childItems }: Area): Place => ({
  id,
  name: areaName,
  below: (childItems ?? []).map(ofArea),
})
const ofCompany = ({ id, ouName, children }: Company): Place => ({
  id,
  name: ouName,
  below: (children ?? []).map(ofCompany),
})

/** A salesman's organisations, and the areas of all others. */
export async function loadPlaces(role: RoleType) {
  if (role === 'salesman')
    return (await chainMasterData.get<Company[]>('OuManagement/GetTreeWithOuType', { ouType: 0 })).map(ofCompany)
  return (
    await chainMasterData.post<Area[]>('OpAreaManagement/GetTreeByOuId', {
      ouIds: [settings.areasOf],
      routeName: 'soldOrder',
    })
  ).map(ofArea)
}

const flat = (places: Place[]): Place[] => places.flatMap((place) => [place, ...flat(place.below)])
const withNext = (place: Place) => [place, ...place.below]

/** Those that a role begins with: the area that was tapped with what lies right below it, and all organisations of a salesman. */
export function firstPlaces(role: RoleType, places: Place[], opAreaId?: number) {
  if (role === 'salesman') return places.flatMap(withNext)
  const tapped = opAreaId === undefined ? undefined : flat(places).find(({ id }) => id === Number(opAreaId))
  return tapped ? withNext(tapped) : []
}
