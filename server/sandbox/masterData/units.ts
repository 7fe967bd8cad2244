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
