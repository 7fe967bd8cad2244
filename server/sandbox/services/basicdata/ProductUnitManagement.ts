import { firstSkuOf, tableOf } from '../../masterData/savedGoods'
import { conversionsOf, piecesIn, unitName, wholesaleUnit } from '../../masterData/units'
import { service } from '../../service'

export default service('everybody', {
  GetBasProductUnitFactor: ({ input }) => (input.ids as number[]).map((id) => ({ id, factor: piecesIn(id) })),
  GetProductUnitList({ input, world }) {
    const unitId = Number(input.unitID)
    const saved = tableOf(world, input.productID, 'productUnit_ChildTable')
    if (saved?.length) return saved
    const wholesaleUnitId = wholesaleUnit(firstSkuOf(world, input.productID)).unitId
    const others = conversionsOf(unitId).map(({ destUnitId, destUnitId_UnitName, factor }) => ({
      unitId: destUnitId,
      unitName: destUnitId_UnitName,
      factor,
      isBasicUnit: false,
      isDefaultWhole: destUnitId === wholesaleUnitId,
    }))
    return [
      { unitId, unitName: unitName(unitId), factor: 1, isBasicUnit: true, isDefaultWhole: unitId === wholesaleUnitId },
      ...others,
    ]
  },
})
