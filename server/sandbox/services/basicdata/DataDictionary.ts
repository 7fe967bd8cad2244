import { itemsOf } from '../../masterData/dataDictionary'
import { paged, service } from '../../service'

export default service('everybody', {
  GetDictDataItemsByKeys: ({ body }) => Object.fromEntries((body as string[]).map((name) => [name, itemsOf(name)])),
  GetDictItem: ({ input }) => itemsOf(input.dictName),
  GetDictItemPages: ({ input }) =>
    paged(
      itemsOf(input.dictCode).filter((item) => item.itemName.includes(input.searchKey ?? '')),
      input,
    ),
})
