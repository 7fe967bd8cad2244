import { conditionGroups } from '../../engine/conditions'
import { paged, service } from '../../service'

export default service({
  GetBasFlterConfigGroupForGoods: ({ input }) =>
    conditionGroups.map(({ flterGroupCode, conditions }) => ({
      flterGroupCode,
      configOutPutDtos: conditions.map(({ of: _of, items = [], ...condition }) => ({
        ...condition, infoFliterValue: '', filterItemFieldName: '', isContainItself: false, totalCount: items.length,
        crmFlterConfigItems: items.slice(0, Number(input.maxResultCount ?? 20)),
      })),
    })),
  GetFilterItemValue({ input }) {
    const conditions = conditionGroups.find((group) => group.flterGroupCode === input.flterGroupCode)?.conditions ?? []
    const items = conditions.find((condition) => condition.fieldName === input.fieldName)?.items ?? []
    return paged(items.filter((item) => item.displayValue.includes(input.seach ?? '')), input)
  },
})
