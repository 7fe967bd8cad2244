import { call, ReportedError, rowsFrom, type PageAnswer } from '@/api'
import { pick } from '@/common'
import { assumedCalls } from '../assumed'
import type { Candidate } from '../kept'
import { sourceOf, type SaleKind } from '../kinds'
import { fetchLines } from '../saleBill'
import { knownOpenQty } from '../sourceLines'
import type { SourceQuery } from './sourceRows'

/** One page of the sources for a kind of bill, or of their lines. */
export async function askSources(kind: SaleKind, areLines: boolean, query: SourceQuery, signal: AbortSignal) {
  const method = areLines ? assumedCalls.sourceLines : assumedCalls.sources
  try {
    return await call.post<PageAnswer<Candidate>>(kind.service, `${kind.api}/${method}`, query, { signal, quiet: true })
  } catch (error) {
    if (!(error instanceof ReportedError) || error.status !== 404) throw error
  }
  return listedSources(kind, areLines, query, signal)
}

/** The fields that lines take from their bill. They decide which lines can be combined. */
const billFields = [
  'billCode',
  'billDate',
  'customerName',
  'saleTypeId',
  'currencyId',
  'amountComputationModeId',
  'financeClassId',
] as const

/**
 * The sources from the list of their kind, for services without a call for sources: the newest bills in effect, and
 * what is open of each.
 */
async function listedSources(kind: SaleKind, areLines: boolean, query: SourceQuery, signal: AbortSignal) {
  const source = sourceOf(kind)
  const { BillCode1, BillCode, BillCodeList, ...otherFields } = query
  const listBills = (code: unknown) =>
    call.post<PageAnswer<Candidate>>(
      source.service,
      `${source.api}/GetList`,
      {
        ...otherFields,
        SaleTypeId: otherFields.SaleTypeId || '',
        CustomerId: otherFields.CustomerId || [],
        StockId: otherFields.StockId || [],
        RouteName: source.routeName ?? source.pageKey,
        BillCode: code ?? '',
        BusinessStatus: 0,
        Status: [4],
        SkipCount: 0,
        MaxResultCount: 25,
      },
      { signal },
    )
  const codes = (BillCodeList as string[] | undefined) ?? []
  const pages = await Promise.all((codes.length ? codes : [BillCode1 ?? BillCode]).map(listBills))
  const bills = pages
    .flatMap(rowsFrom)
    .map((bill): Candidate => ({ ...bill, billDate: bill.billDate ?? (bill.createdTime as string | undefined) }))
  const lines = await Promise.all(
    bills.map(async (bill) => {
      const { items } = await fetchLines(source, bill.id, 0, '', 9999)
      return (
        items
          .map((line) => ({ ...line, ...pick(bill, billFields) }) as Candidate)
          // Lines that don't say what is left of them may have been used up long ago.
          .filter((line) => Number(knownOpenQty(kind, line)) > 0)
      )
    }),
  )
  const items = areLines ? lines.flat() : bills.filter((_bill, at) => lines[at].length)
  return { items, totalCount: items.length }
}
