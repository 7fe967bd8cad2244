import { tableOf } from '../../masterData/savedGoods'
import { conversionsOf, unitName } from '../../masterData/units'
import { service } from '../../service'

/** Bills count everything by the piece. */
export default service('everybody', {
  GetBasProductUnitFactor: ({ input }) => (input.ids as number[]).map((id) => ({ id, factor: 1 })),
  GetProductUnitList({ input, world }) {
    const unitId = Number(input.unitID)
    const saved = tableOf(world, input.productID, 'productUnit_ChildTable')
    if (saved?.length) return saved
    const others = conversionsOf(unitId).map(({ destUnitId, destUnitId_UnitName, factor }) => ({
      unitId: destUnitId,
      unitName: destUnitId_UnitName,
      factor,
      isBasicUnit: false,
      isDefaultWhole: false,
    }))
    return [{ unitId, unitName: unitName(unitId), factor: 1, isBasicUnit: true, isDefaultWhole: true }, ...others]
  },
})
