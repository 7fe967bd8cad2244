import { paged, service } from '../../service'

const dictionaries: Record<string, string[]> = {
  CustomerWorkProperty: ['直营', '加盟', '联营', '分销'],
  SupplierWorkProperty: ['生产商', '贸易商', '服务商'],
  INV_MOVEMODE: ['正常调拨', '紧急补货', '退仓'],
  INV_MoveType: ['仓到仓', '店到店', '仓到店', '店到仓'],
  TransportMethod: ['汽运', '快递', '自提'],
  INV_StockCountScope: ['全部商品', '按商品条件', '实盘商品'],
  INV_OtherInType: ['其它入库', '盘盈入库', '赠品入库'],
  INV_OtherOutType: ['其它出库', '报损出库', '送检出库'],
  INV_OtherInBillType: ['普通入库', '借入归还'],
  INV_OtherOutBillType: ['普通出库', '借出'],
  INV_OtherOutReqBillType: ['普通申请', '借出申请'],
  ShopWorkProperty: ['直营店', '加盟店', '联营店', '奥特莱斯', '快闪店'],
}

/** Their numbers begin with 0. */
const fromZero = ['INV_OtherInType', 'INV_OtherOutType']

const itemsOf = (name: string) =>
  (dictionaries[name] ?? []).map((itemName, index) => {
    const itemValue = fromZero.includes(name) ? index : index + 1
    return { itemName, itemValue, itemCode: `${name}${itemValue}` }
  })

export default service({
  GetDictDataItemsByKeys: ({ body }) => Object.fromEntries((body as string[]).map((name) => [name, itemsOf(name)])),
  GetDictItem: ({ input }) => itemsOf(input.dictName),
  GetDictItemPages: ({ input }) => paged(itemsOf(input.dictCode).filter((item) => item.itemName.includes(input.searchKey ?? '')), input),
})
