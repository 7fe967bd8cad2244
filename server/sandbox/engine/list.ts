import { paged, refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Bill } from './kind'
import { momentOf } from '../world/clock'

/** Whether a row matches the value of one filter. */
export type Rule<Row> = (row: Row, asked: unknown) => boolean

const isAsked = (value: unknown) => (Array.isArray(value) ? value.length > 0 : !!value)

/** The rows that fit all filled fields of the query. Empty texts, empty lists and 0 are not filled. */
export function fitting<Row>(rows: Row[], input: Fields, rules: Record<string, Rule<Row>>) {
  const activeRules = Object.entries(rules).filter(([name]) => isAsked(input[name]))
  return rows.filter((row) => activeRules.every(([name, fits]) => fits(row, input[name])))
}

/** Reads a field that a service defines as a list, and refuses a single value in its place. */
export const readList = (value: unknown, name: string): unknown[] =>
  Array.isArray(value) || value === undefined || value === null ? (value ?? []) : refuse(`参数 ${name} 应为列表`)

/** Without a review status, a query for the progress of goods finds only bills in effect. */
export const inEffect = (bills: Bill[], input: Fields) =>
  input.status === undefined && isAsked(input.businessStatus) ? bills.filter((bill) => bill.status === 4) : bills

const valueOf = (row: object, field: string) => (row as Fields)[field]
const includes = (text: unknown, part: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .includes(String(part).trim().toLowerCase())

export const like =
  (...fields: string[]): Rule<object> =>
  (row, asked) =>
    fields.some((field) => includes(valueOf(row, field), asked))

/** Whether a field has one of the requested values, given as numbers or as texts. */
export const among =
  (field: string): Rule<object> =>
  (row, asked) =>
    [asked]
      .flat()
      .map(String)
      .includes(String(valueOf(row, field)))

export const from =
  (field: string): Rule<object> =>
  (row, asked) =>
    Date.parse(valueOf(row, field)) >= momentOf(asked)

export const until =
  (field: string): Rule<object> =>
  (row, asked) =>
    Date.parse(valueOf(row, field)) <= momentOf(asked)

/** The filters that all lists of bills have. */
export function usualRules(world: World): Record<string, Rule<Bill>> {
  const { sku } = catalogue(world)
  const goods =
    (...fields: string[]): Rule<Bill> =>
    (bill, asked) =>
      bill.lines.some((line) => like(...fields)(sku(line.skuId), asked))
  return {
    id: among('id'),
    billCode: like('billCode'),
    billCodes: among('billCode'),
    manualCode: like('manualCode'),
    remark: like('remark'),
    createdBy: among('createrId'),
    moveModeId: among('moveModeId'),
    productOrSku: goods('barcode', 'skuCode', 'productCode', 'productName'),
    productCode: goods('productCode'),
    productName: goods('productName'),
  }
}

export const newestFirst = <Row extends { createdTime: string }>(rows: Row[]) =>
  [...rows].reverse().sort((one, other) => Date.parse(other.createdTime) - Date.parse(one.createdTime))

/** One page of an answer. `show` is only called for the rows of this page. */
export function pageOf<Row, Shown>(rows: Row[], input: Fields, show: (row: Row) => Shown) {
  const { items, totalCount } = paged(rows, input)
  return { totalCount, items: items.map(show) }
}

/** Sorts rows by a text such as "ProductCode ASC", in upper or lower case. Without one they keep their order. */
export function sorted<Row extends object>(rows: Row[], sorting: unknown) {
  const [name = '', direction] = String(sorting ?? '').split(' ')
  if (!name) return rows
  const nameIn = (row: Row) => Object.keys(row).find((key) => key.toLowerCase() === name.toLowerCase())
  // Some rows may lack the field, such as the time of a change.
  const first = rows.find(nameIn)
  if (!first) return rows
  const field = nameIn(first)!
  const inOrder = [...rows].sort((one, other) =>
    String(valueOf(one, field)).localeCompare(String(valueOf(other, field)), 'zh', { numeric: true }),
  )
  return direction?.toUpperCase() === 'DESC' ? inOrder.reverse() : inOrder
}

/** Filters by enabled or disabled. Here 0 is a value, while an empty text means no filter. */
export const withStatus = <Row extends object>(rows: Row[], { status }: Fields) =>
  [undefined, null, '', -1].includes(status)
    ? rows
    : rows.filter((row) => Number(valueOf(row, 'status')) === Number(status))
