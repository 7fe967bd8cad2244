import { tableOf } from '../../masterData/goods'
import { service } from '../../service'

/** Bills count everything by the piece. */
export default service({
  GetBasProductUnitFactor: ({ input }) => (input.ids as number[]).map((id) => ({ id, factor: 1 })),
  GetProductUnitList({ input, world }) {
    const saved = tableOf(world, input.productID, 'productUnit_ChildTable')
    return saved?.length ? saved : [{ unitId: Number(input.unitID), isDefaultWhole: true }]
  },
})
