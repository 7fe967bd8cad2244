import { parameters } from '../../engine/parameters'
import { service } from '../../service'

export default service({
  GetParasByCodes: ({ input, world }) =>
    (input.paraCodes as string[]).flatMap((paraCode) => {
      const value = parameters(world)[paraCode]
      if (value === undefined) return []
      const isMultialed = Array.isArray(value)
      const multialedList = isMultialed ? value.map((paraValue) => ({ paraValue })) : []
      return [{ paraCode, paraValue: isMultialed ? value.join(',') : value, isMultialed, multialedList, paraTypeId: 1 }]
    }),
})
