import { computed } from 'vue'
import { showError } from '@/api'
import { useBill, type LinePage } from '@/bills/bill'
import { patch } from '@/common'
import { DbError, queryTotal, reportDbError, selectInformation } from '@/localdb'
import { dialogs, usePage } from '@/platform'
import {
  byLines,
  byZones,
  hasLines,
  isReviewed,
  lineOf,
  submittedCodes,
  submittedPage,
  submittedQty,
  type Order,
  type OrderHeader,
} from '@/stocktaking'
import { buttonsFor, orderKind } from './orderKind'
import { useSeenOrder } from './seenOrder'

const pageSize = 25

/** An order: its header from the back end, its lines from the device. */
export function useOrder(): Order {
  const { query } = usePage()
  // After a reload with unsaved changes the page shows the order without having loaded its header.
  const kind = orderKind(async (header, skip) => readLines((await header) ?? shownHeader(), skip))
  const bill = useBill({
    ...kind,
    buttonsFor: (status) => buttonsFor(status).map((button) => ({ ...button, isNext: order.isSubmitted })),
  })
  const order = Object.assign(bill, {
    mode: computed(() => (bill.header.zoning ? byZones : byLines)),
    currentZoneName: '',
    isSubmitted: false,
    isElsewhere: false,
    unreadable: false,
    loadLines,
    dtlLoadErrorHandler,
  }) as unknown as Order
  // An order that is begun from the list of orders with zones has zones too.
  if (!order.id) order.header.zoning = query.number('type') === byZones

  order.accepts = useSeenOrder(order)

  /** Reads the lines that others have submitted, for users who review an order or join its count. */
  async function readSubmitted(header: OrderHeader, skip: number): Promise<LinePage> {
    try {
      const page = await submittedPage(header.id, header.zoning, skip, pageSize)
      return {
        items: page.items.map((item) =>
          lineOf({
            ...item,
            productUniqueCode: submittedCodes(item),
            specName: item.spec ?? item.specName,
          } as never),
        ),
        totalCount: page.totalCount,
        totalQty: skip ? order.totalQty : await submittedQty(header.id, header.zoning, undefined, page),
      }
    } catch (error) {
      // A count may begin without a network. For a review no lines would be a wrong answer.
      if (skip || isReviewed(header)) throw error
      console.error(error)
      return { items: [], totalCount: 0, totalQty: 0 }
    }
  }

  async function readLocal(billCode: string, skip: number): Promise<LinePage> {
    const where = { billCode, locationCode: '' }
    const [{ data, total }, totalQty] = await Promise.all([
      selectInformation('stocktakingDetail', where, { MaxResultCount: pageSize, SkipCount: skip }),
      skip ? order.totalQty : queryTotal('stocktakingDetail', 'firstQty', where),
    ])
    return { items: data.map(lineOf), totalCount: total, totalQty }
  }

  /** Only a review fails without its lines. Otherwise the header must be shown even if they can't be read. */
  async function readLines(header: OrderHeader, skip: number): Promise<LinePage> {
    const { billCode } = header
    try {
      if (!skip) order.isElsewhere = isReviewed(header) || !(await hasLines(billCode))
      const page = order.isElsewhere ? undefined : await readLocal(billCode, skip)
      order.unreadable = false
      if (page) return page
    } catch (error) {
      dtlLoadErrorHandler(error, skip ? 'loadDtlMore' : 'loadDtlDataHandler')
      return { items: [], totalCount: skip, totalQty: 0 }
    }
    return readSubmitted(header, skip)
  }

  const shownHeader = (): OrderHeader => ({ ...order.header, id: order.id })

  async function loadLines() {
    if (!order.id) return
    try {
      const { items, ...totals } = await readLines(shownHeader(), 0)
      patch(order, { lines: items, ...totals, isDtlModify: false, version: order.version + 1 })
    } catch (error) {
      showError(error)
    }
  }

  let shownMessage: unknown
  function dtlLoadErrorHandler(err: unknown, place: string) {
    order.unreadable = true
    void reportDbError({
      apiKey1: `orderDetail.${place}`,
      apiKey2: order.header.billCode,
      content: '盘点单本地明细数据加载失败',
      err,
    })
    // The database isn't damaged when another window uses it or the disk is full.
    const isSound = err instanceof DbError && ['elsewhere', 'unsupported', 'full'].includes(err.code)
    const content = isSound
      ? err.message
      : '盘点明细数据加载失败, 本地数据库可能已损坏。请勿卸载重装或清除数据, 立即联系客服处理!'
    if (content === shownMessage) return
    shownMessage = content
    void dialogs.alert({ title: isSound ? '提示' : '警告', content })
  }

  return order
}
