/** What goods are counted by. 1 is what most are, 2 stands for services. */
export const units = ['件', '次', '双', '瓶', '盒', '箱'].map((unitName, index) => ({
  id: index + 1,
  unitCode: `U${index + 1}`,
  unitName,
}))
export const unitName = (id: unknown) => units.find((unit) => unit.id === Number(id))?.unitName ?? ''

/** How many of one unit make another. */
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
