import { conditionGroups } from '../../masterData/goodsConditions'
import { paged, service } from '../../service'

export default service(['ShopTools', 'APP-BasicData'], {
  GetBasFlterConfigGroupForGoods: ({ input, world }) =>
    conditionGroups.map(({ flterGroupCode, conditions }) => ({
      flterGroupCode,
      configOutPutDtos: conditions.map(({ skuValue: _of, items, ...condition }) => {
        const all = items?.(world) ?? []
        return {
          ...condition,
          infoFliterValue: '',
          filterItemFieldName: '',
          isContainItself: false,
          totalCount: all.length,
          crmFlterConfigItems: all.slice(0, Number(input.maxResultCount ?? 20)),
        }
      }),
    })),
  GetFilterItemValue({ input, world }) {
    const conditions = conditionGroups.find((group) => group.flterGroupCode === input.flterGroupCode)?.conditions ?? []
    const items = conditions.find((condition) => condition.fieldName === input.fieldName)?.items?.(world) ?? []
    return paged(
      items.filter((item) => item.displayValue.includes(input.seach ?? '')),
      input,
    )
  },
})
