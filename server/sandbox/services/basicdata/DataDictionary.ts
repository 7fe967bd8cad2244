import { paged, service } from '../../service'

const dictionaries: Record<string, string[]> = {
  CustomerWorkProperty: ['直营', '加盟', '联营', '分销'],
  SupplierWorkProperty: ['生产商', '贸易商', '服务商'],
  INV_MOVEMODE: ['正常调拨', '紧急补货', '退仓'],
  INV_MoveType: ['仓到仓', '店到店', '仓到店', '店到仓'],
  TransportMethod: ['汽运', '快递', '自提'],
  INV_StockCountScope: ['全部商品', '按商品条件', '实盘商品'],
  ShopWorkProperty: ['直营店', '加盟店', '联营店', '奥特莱斯', '快闪店'],
}

const itemsOf = (name: string) =>
  (dictionaries[name] ?? []).map((itemName, index) => ({ itemName, itemValue: index + 1, itemCode: `${name}${index + 1}` }))

export default service({
  GetDictDataItemsByKeys: ({ body }) => Object.fromEntries((body as string[]).map((name) => [name, itemsOf(name)])),
  GetDictItem: ({ input }) => itemsOf(input.dictName),
  GetDictItemPages: ({ input }) => paged(itemsOf(input.dictCode).filter((item) => item.itemName.includes(input.searchKey ?? '')), input),
})
