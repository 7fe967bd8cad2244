import {
  changedShops,
  productBills,
  productBillTotals,
  productChanges,
  stockOfAll,
  stockOfShops,
} from '../../inventory/shopStockReports'
import { stockByGoods, stockLines, stockTotals } from '../../inventory/available'
import { mustWorkFor } from '../../engine/ownership'
import { service } from '../../service'
import { booked } from '../../till/handovers'

export default service(['Report', 'ShopTools', 'MPOS'], {
  /** The goods that the next shift of a shop takes over, with their SKUs. */
  ProductSuccession(request) {
    const { input, world } = request
    mustWorkFor(request, input.stockId)
    const searchText = String(input.productCode ?? '')
      .trim()
      .toLowerCase()
    const rows = booked(world, Number(input.stockId)).filter(({ productCode }) =>
      productCode.toLowerCase().includes(searchText),
    )
    return {
      totalCount: rows.length,
      items: rows.slice(Number(input.page), Number(input.page) + Number(input.pageSize)),
    }
  },
  InvReoprt: stockLines,
  InvByProductPage: stockByGoods,
  InvStockGroup: stockTotals,
  InvAlteration: changedShops,
  ProductInvAlteration: productChanges,
  ShopAlterationBill: productBills,
  ShopAlterationTotal: productBillTotals,
  CategoryInv: stockOfShops,
  CategoryInvProduct: stockOfAll(1),
  ProductInvProduct: stockOfAll(2),
  BarInvProduct: stockOfAll(3),
})
