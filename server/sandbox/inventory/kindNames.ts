import { billKinds } from '../bills/kinds'
import type { Moved } from '../engine/moves'

/** What moves goods without being a kind of bill. */
const otherNames: Record<string, string> = {
  allChannelsInvoiceReview: '发货单',
  stockPrepOrder: '备货单',
  robotOrder: '机器人订单',
  vendor: '智贩机销售',
}
/** The name of the kind of bill that has moved goods. */
export function kindName({ by, qty }: Pick<Moved, 'by' | 'qty'>) {
  if (by.kind === 'till') return qty < 0 ? 'POS销售' : 'POS退货'
  return otherNames[by.kind] ?? billKinds().find(({ pageKey }) => pageKey === by.kind)?.name ?? '库存调整'
}
