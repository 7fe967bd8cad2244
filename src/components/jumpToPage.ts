import { hasPage, listedBills, pageAddress, pages, toast } from '@/platform'

/** What a message says of its bill. `id` is there when it points at one; the detail page takes `billNo`. */
interface BillMessage {
  id?: unknown
  billNo?: unknown
  ouId?: unknown
}

/** Opens a bill of which only the type's Chinese name is known: its pages say which one is theirs (`bill`, in their routes). */
export function jumpToPage(billType: string, { item = {} }: { item?: BillMessage } = {}) {
  if (!billType) return
  const bill = listedBills().find(({ name, aliases = [] }) => [name[1], ...aliases].includes(billType))
  const route = bill && (bill.detail ?? bill.route)
  if (!route || !hasPage(route)) return toast(`${billType}功能正在开发中...`)
  void pages.root.open(
    pageAddress(route, { id: item.id ? item.billNo : undefined, ouId: bill.detailTakesOu ? item.ouId : undefined }),
  )
}
