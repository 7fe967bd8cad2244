import { service } from '../../service'

/** Everything is counted by the piece. */
export default service({
  GetBasProductUnitFactor: ({ input }) => (input.ids as number[]).map((id) => ({ id, factor: 1 })),
  GetProductUnitList: ({ input }) => [{ unitId: Number(input.unitID), isDefaultWhole: true }],
})
