import { call, ReportedError, rowsFrom, ServerError, type PriceRule } from '@/api'
import { recentDays, type Bill, type BillKind, type LinePage, type RecentBill } from '@/bills/bill'
import type { LineChanges } from '@/bills/lines'
import { SET_BUTTONS } from '@/bills/review'
import { GetUTCDateStr } from '@/common'
import type { Scope } from '@/store'
import { missingField, missingSetting } from './checks'
import type { PurchaseHeader, PurchaseKind, Refusal } from './kind'
import { newHeader } from './newHeader'
import { pageOfLines, sentLine, sumsOf, type LinesAnswer, type PurchaseLine } from './purchaseLines'

/** The parts of the page that the bill needs. */
export interface Surroundings {
  bill: () => Bill<PurchaseHeader>
  scope: Scope
  /** `refused` passes a refusal to the page. `isUserMakeSure`: the user continues in spite of a shortage of stock. */
  refused: (refusal: Refusal) => void
  isUserMakeSure: () => boolean
  /** The production day of a batch that is given to many lines at once. */
  day: () => string
}

export const path = ({ manager, spelling }: PurchaseKind, method: string) =>
  `${spelling?.calls.includes(method) ? spelling.manager : manager}/${method}`

/** All lines of a bill as they are now, or those that a search finds. */
export async function linesNow(kind: PurchaseKind, id: number, productCodeOrName = '') {
  const lines: PurchaseLine[] = []
  const maxResultCount = 999
  let page: ReturnType<typeof pageOfLines>
  do {
    const skipCount = kind.lines.countsLines ? lines.length : (lines.at(-1)?.place ?? 0)
    const query = { [kind.lines.idKey]: id, skipCount, sorting: '', maxResultCount, productCodeOrName }
    const answer = await call.post<LinesAnswer | null>(kind.service, path(kind, 'GetListByApp'), query)
    page = pageOfLines(answer ?? {}, kind, lines.length, skipCount, maxResultCount)
    lines.push(...page.items)
  } while (lines.length < page.totalCount)
  return lines
}

/** All lines that a bill has of one product: a page of products may end before it. */
export const linesOfProduct = async (kind: PurchaseKind, id: number, productCode: string) =>
  (await linesNow(kind, id, productCode)).filter((line) => line.productCode === productCode)

/** The unique codes that a bill has. A line brings them as a list, or in one text. */
export const codesOn = async (kind: PurchaseKind, id: number) =>
  new Set(
    (await linesNow(kind, id)).flatMap(({ productUniqueCode }) =>
      String(productUniqueCode ?? '')
        .split(',')
        .filter(Boolean),
    ),
  )

export const purchasePrices = {
  seenBy: 'granted',
  masks: { Price: '***', RetailPrice: '***', SettlementPrice: '***', Money: '***' },
} satisfies PriceRule

/** A purchase bill: its header is saved whole, its lines by a call of their own. */
export function purchaseBill(
  kind: PurchaseKind,
  { bill, scope, refused, isUserMakeSure, day }: Surroundings,
): BillKind<PurchaseHeader> {
  const { service, lines, save: rules, review } = kind
  const parameters = () => bill().parameters.values

  /**
   * By the number of loaded lines: the position from which the service continues. It counts products, or full pages of
   * lines even if they had fewer.
   */
  const positionByLineCount = new Map<number, number>()
  let lastTotalCount = 0

  async function fetchLines(id: number, skip: number, take = lines.pageSize): Promise<LinePage> {
    const previousLine: PurchaseLine | undefined = bill().lines[skip - 1]
    const loadedCount = lines.countsLines ? skip : Number(previousLine?.place ?? 0)
    const position = skip ? (positionByLineCount.get(skip) ?? loadedCount) : 0
    const query = {
      [lines.idKey]: id,
      skipCount: position,
      sorting: '',
      maxResultCount: take,
      productCodeOrName: bill().searched,
    }
    const answer = (await call.post<LinesAnswer | null>(service, path(kind, 'GetListByApp'), query)) ?? {}
    const page = pageOfLines(answer, kind, skip, position, take)
    positionByLineCount.set(
      skip + page.items.length,
      // If more than one page was requested, the service may have returned only a part.
      lines.countsLines
        ? position + (take > lines.pageSize ? page.items.length : take)
        : Number(page.items.at(-1)?.place ?? position),
    )
    const totalCount = answer.totalCount ?? 0
    const hasShrunk = skip > 0 && totalCount < lastTotalCount
    lastTotalCount = totalCount
    return {
      ...page,
      ...(hasShrunk && { totalCount: skip }),
      totals: sumsOf(rowsFrom(answer)[0]) as LinePage['totals'],
    }
  }

  async function saveHeader(header: PurchaseHeader, del: LineChanges['del'] = []) {
    const record = {
      ...header,
      ...rules.always,
      [rules.remove]: del.map((line) => line.id),
      ...Object.fromEntries(rules.emptyFields.map((field) => [field, []])),
      ...Object.fromEntries(rules.zeros.map((field) => [field, header[field] || 0])),
      // A return has one day, under two names.
      ...(header.outDate ? { deliveryDate: header.outDate } : {}),
      ...(isUserMakeSure() && { isUserMakeSure: true }),
      ...(rules.day && { [rules.day]: GetUTCDateStr(header[rules.day]!, 'start') }),
    }
    const answer = header.id
      ? await call.put(service, path(kind, rules.update), { ...record, debounce: true })
      : await call.post(service, path(kind, rules.create!), { ...record, debounce: true })
    const refusal = rules.refusal?.(answer)
    return refusal ? refuse(refusal) : { id: rules.idOf(answer) }
  }

  function refuse(refusal: Refusal): never {
    if (!refusal.rows?.length) throw new ServerError(refusal.text || '操作失败')
    refused(refusal)
    throw new ReportedError(refusal.text ?? '', 'refused', 0)
  }

  return {
    pageKey: kind.pageKey,
    texts: kind.pageKey,
    service,
    qtyKey: 'qty',
    hasCodes: !!kind.codes,
    codesOnBill: kind.codes && (({ id }) => codesOn(kind, id)),
    prices: purchasePrices,
    hasLooseLines: true,
    parameters: {
      own: {},
      bill: kind.parameters,
      ouOf: (header) => header.purchaseOuId,
      // One organisation may buy for another, which keeps the goods.
      batchesOf: (header) => header.stockOuId,
    },
    newHeader: () => newHeader(kind, scope),
    statusOf: (header) => header.status,
    creatorOf: (header) => header.createrId,
    buttonsFor: (status) => SET_BUTTONS(status).filter(({ event }) => !review.hides?.includes(event as 'antiAudit')),
    fetchHeader: (id) => call.get(service, path(kind, 'Get'), { id }),
    fetchLines,
    async recent({ purchaseOuId, supplierId, billDate }, since) {
      interface Row extends Omit<RecentBill, 'text'> {
        supplierName: string
        qty: number
      }
      const [start, end] = kind.list.days
      // A page that was opened the evening before has given its bill that date.
      const [from, to] = recentDays(since, start === 'billTimeStart' ? billDate : undefined)
      const query = {
        purchaseOuId: [purchaseOuId],
        supplierId: [supplierId],
        ...kind.list.conditions,
        [start]: from,
        [end]: to,
        skipCount: 0,
        maxResultCount: 50,
      }
      const rows = rowsFrom<Row>(await call.post(service, path(kind, 'QueryDataPaging'), query))
      return rows.map((row) => ({ ...row, text: `${row.supplierName} × ${row.qty}` }))
    },
    check: (header, _lines, t) =>
      missingField(rules.checks, header, parameters(), t) ??
      (header.id ? undefined : missingSetting(header, t)) ??
      missingField(['currency', 'rate', 'billType'], header, parameters(), t),

    async save(header, { add = [], upd = [], del = [], way }) {
      if (!add.length && !upd.length) return saveHeader(header, del)
      const refusal = await lines.save(header.id, [...upd, ...add].map(sentLine), {
        way,
        day: day(),
        isUserMakeSure: isUserMakeSure(),
      })
      return refusal ? refuse(refusal) : { id: header.id }
    },
  }
}
