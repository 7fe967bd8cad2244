import type { Sku } from '../world/goods'

/** The units of goods. 1 is for most goods, 2 for services. */
export const units = ['件', '次', '双', '瓶', '盒', '箱'].map((unitName, index) => ({
  id: index + 1,
  unitCode: `U${index + 1}`,
  unitName,
}))
export const unitName = (id: unknown) => units.find((unit) => unit.id === Number(id))?.unitName ?? ''

/** How many pieces of one unit are in another. */
const conversions: [unitId: number, destUnitId: number, factor: number][] = [
  [1, 6, 20],
  [3, 5, 10],
  [3, 6, 120],
  [4, 6, 12],
]

/** How many pieces a unit has. */
export const piecesIn = (id: unknown) =>
  conversions.find(([unitId, destUnitId]) => unitId === 1 && destUnitId === Number(id))?.[2] ?? 1

/** The unit in which goods are sold wholesale: the spray by the carton, all others by the piece. */
export function wholesaleUnit({ productName, saved, unitId }: Pick<Sku, 'productName' | 'saved' | 'unitId'>) {
  const isInCartons = productName === '防水喷雾' && !saved
  return isInCartons ? { unitId: 6, factor: piecesIn(6), isInCartons } : { unitId, factor: 1, isInCartons }
}

export const conversionsOf = (id: unknown) =>
  conversions
    .filter(([unitId]) => unitId === Number(id))
    .map(([unitId, destUnitId, factor]) => ({
      groupId: 1,
      unitId,
      unitId_UnitName: unitName(unitId),
      destUnitId,
      destUnitId_UnitName: unitName(destUnitId),
      factor,
    }))
