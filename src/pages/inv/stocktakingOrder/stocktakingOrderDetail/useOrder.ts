import { computed } from 'vue'
import { useBill, type LinePage } from '@/bills'
import { DbError, hasLines, queryTotal, reportDbError, selectInformation } from '@/localdb'
import { dialogs, usePage } from '@/platform'
import { byLines, byZones, isOpen, lineOf, type Order, type OrderHeader } from '../order'
import { buttonsFor, orderKind } from './orderKind'
import { submittedPage } from './submittedLines'

const pageSize = 25
/** Where the reception is bad, the lines that are here must not be long in coming. */
const patience = 10_000

/** An order: its header from the back end, its lines from the device. */
export function useOrder(): Order {
  const { query } = usePage()
  const kind = orderKind(async (header, skip) => read(await header, skip))
  const bill = useBill({ ...kind, buttonsFor: (status) => buttonsFor(status).map((button) => ({ ...button, isNext: order.isSubmitted })) })
  const order = Object.assign(bill, {
    mode: computed(() => (bill.header.zoning ? byZones : byLines)),
    currentZoneName: '', isSubmitted: false, isElsewhere: false, unreadable: false, loadLines, dtlLoadErrorHandler,
  }) as unknown as Order
  // Who begins an order among those with zones wants zones.
  if (!order.id) order.header.zoning = query.number('type') === byZones

  async function readSubmitted({ id, zoning }: OrderHeader, skip = 0): Promise<LinePage> {
    const { items, ...totals } = await submittedPage(id, zoning, skip, pageSize, patience)
    return { items: items.map((item) => lineOf({ ...item, specName: item.spec ?? item.specName } as never)), ...totals }
  }

  async function readLocal(billCode: string, skip: number): Promise<LinePage> {
    const where = { billCode, locationCode: '' }
    const [{ data, total }, totalQty] = await Promise.all([
      selectInformation('stocktakingDetail', where, { MaxResultCount: pageSize, SkipCount: skip }),
      skip ? order.totalQty : queryTotal('stocktakingDetail', 'firstQty', where),
    ])
    return { items: data.map(lineOf), totalCount: total, totalQty }
  }

  /** Who reviews an order, or joins its count, sees what all have submitted, and without a network what is here. */
  async function begin(header: OrderHeader): Promise<LinePage> {
    const isHere = await hasLines(header.billCode)
    const submitted = isHere && isOpen(header.firstCheckStatus) ? undefined : await readSubmitted(header).catch(console.error)
    order.isElsewhere = !isHere || !!submitted
    return submitted ?? (isHere ? readLocal(header.billCode, 0) : { items: [], totalCount: 0, totalQty: 0 })
  }

  /** Fails only where the list can ask again: the header must be there even when the lines are not. */
  async function read(header: OrderHeader, skip: number): Promise<LinePage> {
    if (skip && order.isElsewhere) return readSubmitted(header, skip)
    try {
      const page = await (skip ? readLocal(header.billCode, skip) : begin(header))
      order.unreadable = false
      return page
    } catch (error) {
      dtlLoadErrorHandler(error, skip ? 'loadDtlMore' : 'loadDtlDataHandler')
      return { items: [], totalCount: skip, totalQty: 0 }
    }
  }

  async function loadLines() {
    if (!order.id) return
    const { items, ...totals } = await read({ ...order.header, id: order.id }, 0)
    Object.assign(order, { lines: items, ...totals, isDtlModify: false, version: order.version + 1 })
  }

  let told: unknown
  function dtlLoadErrorHandler(err: unknown, place: string) {
    order.unreadable = true
    void reportDbError({ apiKey1: `orderDetail.${place}`, apiKey2: order.header.billCode, content: '盘点单本地明细数据加载失败', err })
    // Another window that holds the database has damaged nothing.
    const isSound = err instanceof DbError && ['elsewhere', 'unsupported'].includes(err.code)
    const content = isSound ? err.message : '盘点明细数据加载失败, 本地数据库可能已损坏。请勿卸载重装或清除数据, 立即联系客服处理!'
    if (content === told) return
    told = content
    void dialogs.alert({ title: isSound ? '提示' : '警告', content })
  }

  return order
}
