import type { Moved } from '../engine/stock'

const names: Record<string, string> = {
  transferOutOfStock: '调拨出库单',
  transferReceipt: '调拨入库单',
  otherOuthousingReceipts: '其它出库单',
  otherWarehousingReceipts: '其它入库单',
  stocktakingOrder: '盘点单',
  purchaseStockIn: '采购入库单',
  purchaseStockOut: '采购退货出库单',
  soldOutStock: '销售出库单',
  soldReturnInStock: '销售退货入库单',
  allChannelsInvoiceReview: '发货单',
  stockPrepOrder: '备货单',
  robotOrder: '机器人订单',
  vendor: '智贩机销售',
}
/** What the kind of a bill is called that has moved goods. */
export const kindName = ({ by, qty }: Pick<Moved, 'by' | 'qty'>) =>
  by.kind === 'till' ? (qty < 0 ? 'POS销售' : 'POS退货') : (names[by.kind] ?? '库存调整')
