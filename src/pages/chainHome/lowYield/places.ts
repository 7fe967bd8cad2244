import { chainMasterData } from '@/chain'
import { rowsFrom, settings } from '@/api'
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

/** A salesperson's organisations; for all others the areas. */
export async function loadPlaces(role: RoleType) {
  if (role === 'salesman')
    return rowsFrom(await chainMasterData.get<Company[]>('OuManagement/GetTreeWithOuType', { ouType: 0 })).map(
      ofCompany,
    )
  return rowsFrom(
    await chainMasterData.post<Area[]>('OpAreaManagement/GetTreeByOuId', {
      ouIds: [settings.areasOf],
      routeName: 'soldOrder',
    }),
  ).map(ofArea)
}

const flat = (places: Place[]): Place[] => places.flatMap((place) => [place, ...flat(place.below)])
const withNext = (place: Place) => [place, ...place.below]

/** An area includes everything below it, so it is left out when only a part of that is ticked. */
export function wholePlaces(ticked: Place[]) {
  const isWhole = (place: Place): boolean =>
    !flat(place.below).some((below) => ticked.includes(below)) ||
    place.below.every((below) => ticked.includes(below) && isWhole(below))
  return ticked.filter(isWhole)
}

/** The initial choice of a role: the tapped area with the level below it, or the two upper levels of a salesperson's organisations. */
export function firstPlaces(role: RoleType, places: Place[], opAreaId?: number) {
  if (role === 'salesman') return places.flatMap(withNext)
  const tapped = opAreaId === undefined ? undefined : flat(places).find(({ id }) => id === Number(opAreaId))
  return tapped ? withNext(tapped) : []
}
