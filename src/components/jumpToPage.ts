import { hasPage, listedBillKinds, pageAddress, pages, toast } from '@/platform'

/** The bill that a message is about. Some messages have an `id`; the detail page gets `billNo`. */
interface BillMessage {
  id?: unknown
  billNo?: unknown
  ouId?: unknown
}

/** The kind of bill that a message names in Chinese. */
export const billNamed = (billType: string) =>
  listedBillKinds().find(({ name, aliases = [] }) => [name[1], ...aliases].includes(billType))

/** Opens a bill by the Chinese name of its type. Its list's `routes.ts` declares it (`bill`). */
export function jumpToPage(billType: string, { item = {} }: { item?: BillMessage } = {}) {
  if (!billType) return
  const bill = billNamed(billType)
  const route = bill && (bill.detail ?? bill.route)
  if (!route || !hasPage(route)) return toast(['billNotInApp', '{0}功能正在开发中...', billType])
  // Without the bill's number, the detail page would open a new bill.
  if (bill.detail && item.id && !item.billNo) return toast('没有找到这张单据')
  void pages.root.open(
    pageAddress(route, { id: item.id ? item.billNo : undefined, ouId: bill.detailTakesOu ? item.ouId : undefined }),
  )
}
