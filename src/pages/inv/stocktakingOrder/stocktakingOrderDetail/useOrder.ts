import { computed } from 'vue'
import { useBill, type LinePage } from '@/bills'
import { DbError, queryTotal, reportDbError, selectInformation } from '@/localdb'
import { dialogs, usePage } from '@/platform'
import { byLines, byZones, lineOf, type Order, type OrderHeader } from '../order'
import { buttonsFor, orderKind } from './orderKind'

const pageSize = 25

/** An order: its header from the back end, its lines from the device. */
export function useOrder(): Order {
  const { query } = usePage()
  const kind = orderKind(async (header, skip) => read(await header, skip))
  const bill = useBill({ ...kind, buttonsFor: (status) => buttonsFor(status).map((button) => ({ ...button, isNext: order.isSubmitted })) })
  const order = Object.assign(bill, {
    mode: computed(() => (bill.header.zoning ? byZones : byLines)),
    currentZoneName: '', isSubmitted: false, unreadable: false, loadLines, dtlLoadErrorHandler,
  }) as unknown as Order
  // Who begins an order among those with zones wants zones.
  if (!order.id) order.header.zoning = query.number('type') === byZones

  /** Never fails: the header must be there even when the lines are not. */
  async function read({ billCode }: OrderHeader, skip: number): Promise<LinePage> {
    const where = { billCode, locationCode: '' }
    try {
      const [{ data, total }, totalQty] = await Promise.all([
        selectInformation('stocktakingDetail', where, { MaxResultCount: pageSize, SkipCount: skip }),
        skip ? order.totalQty : queryTotal('stocktakingDetail', 'firstQty', where),
      ])
      order.unreadable = false
      return { items: data.map(lineOf), totalCount: total, totalQty }
    } catch (error) {
      dtlLoadErrorHandler(error, skip ? 'loadDtlMore' : 'loadDtlDataHandler')
      return { items: [], totalCount: skip, totalQty: 0 }
    }
  }

  async function loadLines() {
    if (!order.id) return
    const { items, ...totals } = await read(order.header, 0)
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
