import { call, rowsFrom, type Translate, type Text } from '@/api'
import { recentDays, type BillKind, type LinePage, type RecentBill } from '@/bills/bill'
import { uniqueEntries, type BillLine, type LineChanges } from '@/bills/lines'
import { SET_BUTTONS, type ReviewEvent } from '@/bills/review'
import type { Fact } from '@/changes'
import { GetDateTime, pick } from '@/common'
import { requireRecord } from '@/components'
import { missingRows, type RecordRow } from '@/records'
import { chosenText } from '@/select'
import { kept, type Scope } from '@/store'
import { digits } from './editorColumns'
import { priceModes, salePrices, type SaleKind } from './kinds'
import type { Priced } from './prices'
import { blankDelivery, contractOf, deliveryText, newHeader, type SaleHeader } from './saleHeader'
import { amountKeys, type SaleLine } from './saleLine'

/** The chain's settings for wholesale bills, with their defaults. */
const parameters = {
  Sys0001: '',
  Sys0002: '',
  Sys0003: '',
  Sys0004: '',
  Sys0006: '',
  Sys0009: '',
  Sys0011: '',
  Sale0002: '',
  Sale0004: '',
  Sale0009: '',
  Sale0014: '',
  KC0004: '',
  Sys0084: '1',
}

interface LinesAnswer {
  pagedResultDtoList?: { items?: SaleLine[] | null; totalCount?: number | null } | null
  totalDto?: Record<string, number | undefined> | null
}

const asLine =
  ({ qtyKey }: SaleKind) =>
  (line: SaleLine): SaleLine => ({
    ...line,
    originQty: Number(line[qtyKey] || 0),
    loaded: Object.fromEntries(amountKeys.map((key) => [key, Number(line[key] ?? 0)])),
    barcode: String(line.barcode ?? line.barCode ?? ''),
    specValueName: String(line.productSpec ?? line.specValueName ?? ''),
  })

/** A page of a bill's lines, or of those of one product. */
export async function fetchLines(
  kind: SaleKind,
  id: number,
  skipCount: number,
  productCodeOrName = '',
  maxResultCount = 25,
): Promise<LinePage> {
  const { service, api, calls, idKey, qtyKey } = kind
  const answer = await call.post<LinesAnswer>(service, `${api}/${calls.lines}`, {
    isQueryTotal: true,
    [idKey]: id,
    productCodeOrName,
    isQueryDownPayment: true,
    skipCount,
    maxResultCount,
  })
  const totalDto = answer.totalDto ?? {}
  const amounts = pick(totalDto, amountKeys)
  return {
    items: rowsFrom(answer).map(asLine(kind)),
    totalCount: answer.pagedResultDtoList?.totalCount ?? 0,
    totalQty: Number(totalDto[qtyKey] ?? 0),
    totals: amounts as LinePage['totals'],
  }
}

/** The lines that a saved bill has of these goods. */
export const queryExsitDtl = async (kind: SaleKind, id: number, skuIds: number[]) =>
  id && skuIds.length
    ? rowsFrom<SaleLine>(
        await call.post(kind.service, `${kind.api}/${kind.calls.bySku}`, {
          [kind.idKey]: id,
          skuIds: [...new Set(skuIds)],
        }),
      ).map(asLine(kind))
    : []

async function fetchHeader({ service, api, delivery, codes, hasContracts }: SaleKind, id: number): Promise<SaleHeader> {
  const header = requireRecord(await call.get<SaleHeader | null>(service, `${api}/Get`, { id }))
  if (delivery) header[delivery.key] ??= blankDelivery[delivery.key]()
  if (hasContracts && !header.saleSoContracts?.length) header.saleSoContracts = [contractOf(id)]
  if (hasContracts) header.saleSoAttachments ??= []
  return codes ? { ...header, billDate: GetDateTime(header.billDate as string, 'date') } : header
}

/** The facts that the page with the rest of the header shows, besides those of all bills. */
function shownOfSale({ delivery }: SaleKind, header: SaleHeader, t: Translate): Fact[] {
  const { priceModeId } = header
  const to = (delivery && header[delivery.key]) || {}
  const how = [to.transportMethodName, to.logisticsName]
  return [
    { key: 'priceModeId', label: t('PriceModeName', '取价方式'), text: chosenText(priceModes, priceModeId, t) },
    {
      key: 'delivery',
      label: t('receivingInfo', '送货信息'),
      text: [deliveryText({ delivery }, header), ...how].filter(Boolean).join(' '),
    },
  ]
}

/** The bills for the same customer. */
async function recent(
  { service, api, pageKey, routeName = pageKey, qtyKey }: SaleKind,
  { customerId, saleOuId, billDate }: SaleHeader,
  since: Date,
): Promise<RecentBill[]> {
  type Row = Omit<RecentBill, 'text'> & { customerName: string; qty?: number }
  const rows = rowsFrom<Row>(
    await call.post(service, `${api}/GetList`, {
      RouteName: routeName,
      SaleOuId: [saleOuId],
      CustomerId: [customerId],
      // A page that was opened the evening before has given its bill that date.
      BillDateStart: recentDays(since, billDate)[0],
      SkipCount: 0,
      MaxResultCount: 25,
    }),
  )
  return rows.map((row) => ({
    ...row,
    text: `${row.customerName} × ${(row as never)[qtyKey] ?? row.qty ?? 0}`,
  }))
}

/** Fields that hold 0 when nothing is chosen. */
const numbers = ['status', 'paymentTermId', 'financeClassId', 'stockId', 'settlementModeId', 'deptId']
const asNumbers = (record: object, fields: string[]) =>
  Object.fromEntries(
    fields.filter((field) => field in record).map((field) => [field, Number((record as never)[field] || 0)]),
  )

/** A line as the service stores it, without the fields that only the device needs. */
function sent(
  { qtyKey, codes, lineToo }: SaleKind,
  { originQty: _qty, loaded: _loaded, uniqueCodes: _codes, ...line }: SaleLine,
) {
  if (codes) delete line[codes]
  return { ...line, ...lineToo?.(line as SaleLine), [qtyKey]: Number(line[qtyKey] || 0) }
}

function body(
  kind: SaleKind,
  header: SaleHeader,
  { add = [], upd = [], del = [], uniqueDel = [], areScans }: LineChanges,
) {
  const { delivery, codes, lines } = kind
  const barcodes = new Map([...add, ...upd].map((line) => [line.skuId, line.barcode]))
  const scanned = uniqueEntries([...add, ...upd], header.id).map(({ skuId, productUniqueCode }) => ({
    ouId: header.stockOuId,
    doId: header.id,
    skuId,
    productUniqueCode,
    barCode: barcodes.get(skuId),
  }))
  return {
    ...header,
    ...asNumbers(header, numbers),
    ...(delivery && {
      [delivery.key]: {
        ...header[delivery.key],
        ...asNumbers(header[delivery.key]!, ['logisticsId', 'transportMethodId']),
      },
    }),
    ...(kind.hasContracts && {
      saleSoContracts: header.saleSoContracts!.map((row, index) => (index ? row : { ...row, soId: header.id })),
    }),
    [lines]: [...add, ...upd].map((line) => sent(kind, line)),
    deleteDtlIds: del.map((line) => line.id),
    ...(codes && {
      [codes]: scanned,
      [`delete${codes[0].toUpperCase()}${codes.slice(1, -1)}Ids`]: uniqueDel.map(({ id }) => id),
    }),
    // The source of a new bill that begins with scanned goods.
    ...(kind.scannedSource && !header.id && areScans && { operationSource: kind.scannedSource }),
    debounce: true,
  }
}

async function save(kind: SaleKind, header: SaleHeader, changes: LineChanges) {
  const { service, api, calls } = kind
  const { upd, del, areScans } = changes
  const add: SaleLine[] = changes.add ?? []
  const areOfSource = add.length > 0 && add.every((line) => line.dtlId)
  // The back end can add whole lines of a source by itself. Scanned pieces are seldom a whole line.
  if (calls.addSources && header.id && areOfSource && !areScans && !upd?.length && !del?.length) {
    await call.post(service, `${api}/${calls.addSources}`, { id: header.id, dnDtlIds: add.map((line) => line.dtlId) })
    return { id: header.id }
  }
  const answer = await (header.id ? call.put : call.post)<{ id: number } | null>(
    service,
    `${api}/${header.id ? 'Update' : 'Create'}`,
    body(kind, header, changes),
  )
  return { id: header.id || answer!.id }
}

const isEmpty = (value: unknown) => value === '' || value == null

/**
 * Whether goods cost more than their price. Settlement prices and discounts are rounded: a difference that comes from
 * rounding doesn't count, or goods at 58.695 couldn't be sold.
 */
function isMarkup({ discount, orgTaxPrice, orgPrice }: SaleLine, { header, parameters }: Priced) {
  const price = Number(Number(header.taxComputationModeId) === 1 ? orgPrice : orgTaxPrice)
  const [priceStep, discountStep] = [digits(header.setPriceDecimalPlaces), digits(parameters.values.Sys0002, 4)].map(
    (places) => 10 ** -places,
  )
  return Number(discount) > 1 + (price ? priceStep / price + discountStep / 2 : 0)
}

/** The first thing that is wrong with a line. */
function lineFault(
  { qtyKey, neededQty = qtyKey, noQty, linesHaveDay, limitsDiscount }: SaleKind,
  line: SaleLine,
  bill: Priced,
): Text | undefined {
  const faults: [boolean, Text][] = [
    [!!linesHaveDay && isEmpty(line.deliveryDate), ['soldOrderApp0010', '明细交货日期不能为空']],
    [isEmpty(line.discount), ['soldOrderApp0011', '明细折扣不能为空']],
    [
      (limitsDiscount || bill.parameters.values.Sale0014 !== '1') && isMarkup(line, bill),
      ['soldOrderApp0012', '明细折扣不能大于1'],
    ],
    [isEmpty(line[neededQty]), noQty],
    [isEmpty(line.orgSettlementPrice), ['soldOrderApp0014', '明细未税原币结算价不能为空']],
    [isEmpty(line.orgTaxSettlementPrice), ['soldOrderApp0015', '明细含税原币结算价不能为空']],
    [isEmpty(line.orgSettlementAmount), ['soldOrderApp0016', '明细未税原币结算金额不能为空']],
    [isEmpty(line.orgTaxSettlementAmount), ['soldOrderApp0017', '明细含税原币结算金额不能为空']],
  ]
  return faults.find(([isFaulty]) => isFaulty)?.[1]
}

export interface Rules {
  parameters: () => Record<string, string>
  /** The rows that a new bill asks for. */
  newBillRows: () => RecordRow<SaleHeader>[]
  /** Only the lines with these goods are shown. */
  searched: () => string
}

/** The first thing that keeps lines from being saved. */
export function paramsChecker(kind: SaleKind, bill: Priced, lines: BillLine[], t: Translate) {
  const fault = lines
    .map((line) => (line.rowStatus === 'del' ? undefined : lineFault(kind, line, bill)))
    .find((found) => found)
  return fault && t(...fault)
}

/** Names all that a new bill still lacks. */
export function missingFault(asked: ReturnType<Rules['newBillRows']>, header: SaleHeader, t: Translate) {
  const rows = missingRows(asked, header)
  if (!rows.length) return undefined
  const names = rows.map(({ label }) => t(...label)).join(', ')
  return { field: rows[0].field, text: `${t('soldOrderApp009', '请填写完整资料')}: ${names}` }
}

export const saleBill = (kind: SaleKind, scope: Scope, rules: Rules): BillKind<SaleHeader> => ({
  pageKey: kind.pageKey,
  texts: 'soldOrderApp',
  service: kind.service,
  qtyKey: kind.qtyKey,
  hasCodes: !!kind.codes,
  codesKey: kind.codes,
  prices: salePrices,
  parameters: { own: {}, bill: parameters, ouOf: (header) => header.financeOuId || header.saleOuId },
  newHeader: () => newHeader(kind, scope, kept.ContactDetail.get()),
  statusOf: (header) => header.status,
  creatorOf: (header) => header.createrId,
  fetchHeader: (id) => fetchHeader(kind, id),
  fetchLines: (id, skip, take) => fetchLines(kind, id, skip, rules.searched(), take),
  recent: (header, since) => recent(kind, header, since),
  alsoShown: (header, t) => shownOfSale(kind, header, t),
  buttonsFor: (status) =>
    SET_BUTTONS(status).filter(
      ({ event }) => !(kind.without as ReviewEvent[] | undefined)?.includes(event as ReviewEvent),
    ),

  check(header, lines, t) {
    const incomplete = header.id ? undefined : missingFault(rules.newBillRows(), header, t)
    if (incomplete) return incomplete
    if ('exrateValue' in header && !Number(header.exrateValue)) return t('exrateEmpty', '汇率不能为空')
    return header.id ? paramsChecker(kind, { header, parameters: { values: rules.parameters() } }, lines, t) : undefined
  },
  save: (header, changes) => save(kind, header, changes),
})
