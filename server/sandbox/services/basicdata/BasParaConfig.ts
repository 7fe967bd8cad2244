import { parameters } from '../../engine/parameters'
import { resources } from '../../masterData/features'
import { service } from '../../service'
import { tillParameters } from '../../till/settings'

export default service('everybody', {
  /** The values of properties that are resources of the system. */
  GetResource: () => resources,
  GetParaGrpcByCode: ({ input, world }) => ({
    paraCode: input.paraCode,
    paraValue: parameters(world)[input.paraCode] ?? '',
  }),
  /** All parameters of a till, with temporary values. */
  GetParaByOuIdAndShopId: ({ world }) => tillParameters(world),
  GetParasByCodes: ({ input, world }) =>
    (input.paraCodes as string[]).flatMap((paraCode) => {
      const value = parameters(world)[paraCode]
      if (value === undefined) return []
      const isMultialed = Array.isArray(value)
      const multialedList = isMultialed ? value.map((paraValue) => ({ paraValue })) : []
      return [{ paraCode, paraValue: isMultialed ? value.join(',') : value, isMultialed, multialedList, paraTypeId: 1 }]
    }),
})
