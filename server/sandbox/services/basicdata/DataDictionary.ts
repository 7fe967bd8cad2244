import { paged, service } from '../../service'

const dictionaries: Record<string, string[]> = {
  CustomerWorkProperty: ['直营', '加盟', '联营', '分销'],
  SupplierWorkProperty: ['生产商', '贸易商', '服务商'],
  ShopWorkProperty: ['直营店', '加盟店', '联营店', '奥特莱斯', '快闪店'],
}

const itemsOf = (name: string) =>
  (dictionaries[name] ?? []).map((itemName, index) => ({ itemName, itemValue: index + 1, itemCode: `${name}${index + 1}` }))

export default service({
  GetDictItem: ({ input }) => itemsOf(input.dictName),
  GetDictItemPages: ({ input }) => paged(itemsOf(input.dictCode).filter((item) => item.itemName.includes(input.searchKey ?? '')), input),
})
