import { GetDateTime, isUtcDate } from '@/common'
import type { PrintColumn, PrintColumns, PrintRow } from './columns'

const standardStyle =
  '<style>table{width:94%;padding-left:0;word-break:break-all;border-collapse:collapse}' +
  'th,td{border:1px solid black;text-align:center;padding-top:3px;padding-bottom:3px;font-size:12px}</style>'

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const escapeHtml = (value: unknown) => String(value ?? '').replace(/[&<>"]/g, (sign) => entities[sign])

const cell = (tag: 'th' | 'td', content: string, attributes: Record<string, unknown> = {}) => {
  const written = Object.entries(attributes).map(([name, value]) => (value ? ` ${name}="${escapeHtml(value)}"` : ''))
  return `<${tag}${written.join('')}>${content}</${tag}>`
}
const row = (cells: string[]) => `<tr>${cells.join('')}</tr>`
const lines = (parts: string[]) => parts.map((part) => `${part}<br>`).join('')

const block = 'display:block;width:100%;border-bottom:1px solid black'
/** A value that is itself a list. */
function listText(values: PrintRow[], field: string, arrayLabel?: string) {
  if (!arrayLabel) return values.map((value) => `${escapeHtml(value?.[field])},`).join('')
  const items = values.map((value) => `<li style="${block}">${escapeHtml(value?.[arrayLabel])}</li>`)
  return `<ul style="list-style:none;margin:0;padding:0">${items.join('')}</ul>`
}

function valueText(value: unknown, { arrayLabel }: PrintColumn, listField: string) {
  if (Array.isArray(value)) return listText(value, listField, arrayLabel)
  return escapeHtml(typeof value === 'string' && isUtcDate(value) ? GetDateTime(value) : value)
}

/** The place where the service writes which page of how many this is. */
const pageNumberRow = (span: number) =>
  row([
    cell('th', '页码：<font tdata="PageNO">##&nbsp;&nbsp;</font>/<font tdata="PageCount">##</font>', {
      colspan: span,
      tindex: 1,
      style: 'width:100%;text-align:right;border-top:0;border-left:0;border-right:0',
    }),
  ])

const totalCell = ({ totalNum }: PrintColumn) => cell('td', escapeHtml(totalNum ?? '#####'), { tdata: 'AllSum' })

/** Each column shows several fields below each other. */
function stacked(columns: PrintColumn[], rows: PrintRow[], listField: string) {
  const fields = (column: PrintColumn) => (column.time ? column.colkey!.slice(0, 1) : column.colkey!)
  const valueOf = (record: PrintRow, column: PrintColumn) => (field: { prop: string; parentKey?: string }) => {
    const value = record[field.prop]
    if (Array.isArray(value)) return listText(value, listField, column.arrayLabel)
    const parents = field.parentKey && record[field.parentKey]
    if (Array.isArray(parents)) return parents.map((parent: PrintRow) => escapeHtml(parent[field.prop])).join('、')
    return escapeHtml(value || value === 0 ? value : '')
  }
  return {
    head: row(columns.map((column) => cell('th', lines(column.colkey!.map(({ label }) => escapeHtml(label)))))),
    body: rows
      .map((record) => row(columns.map((column) => cell('td', lines(fields(column).map(valueOf(record, column)))))))
      .join(''),
  }
}

/** The page numbers' cell is as wide as the table. */
const numbersOver = (columns: PrintColumn[], wanted: boolean) => (wanted ? pageNumberRow(columns.length) : '')

function underOwnHeadings(headings: PrintColumn[][], withPages: boolean) {
  const [columns] = headings
  const total = (column: PrintColumn) => {
    if (column.isTotalText) return cell('td', '总计')
    return column.hasTotal ? totalCell(column) : cell('td', '')
  }
  const heading = (cells: PrintColumn[]) =>
    row(cells.map(({ label, rowspan }) => cell('th', escapeHtml(label), { rowspan })))
  return {
    columns,
    head: numbersOver(columns, withPages) + headings.map(heading).join(''),
    total: row(columns.map(total)),
  }
}

function underPlainHeadings(columns: PrintColumn[], withPages: boolean) {
  const dataColumns = columns.filter(({ prop }) => prop !== 'seq')
  const subHeadingCount = Math.max(0, ...columns.map(({ subLabel }) => subLabel?.length ?? 0))
  const heading = [
    cell('th', '序号'),
    ...dataColumns.map(({ prop, label }) => cell('th', escapeHtml(label), { class: prop })),
  ]
  const subHeadings = Array.from({ length: subHeadingCount }, (_, at) =>
    row([cell('th', ''), ...dataColumns.map(({ subLabel }) => cell('th', escapeHtml(subLabel?.[at])))]),
  )
  const totals = dataColumns.map((column, at) =>
    at && /(amount|qty)$/i.test(column.prop ?? '') ? totalCell(column) : cell('td', ''),
  )
  return {
    columns,
    head: numbersOver([{}, ...dataColumns], withPages) + row(heading) + subHeadings.join(''),
    total: row([cell('td', '总计'), ...totals]),
  }
}

const isTotalRow = (record: PrintRow) => record.seq === '' || Object.values(record).includes('总计')

/**
 * The table of a bill's lines, as HTML that the print service draws. The service also fills in page numbers and missing
 * totals.
 */
export function PRINT_TABLE(
  title: string,
  rows: PrintRow[],
  columns: PrintColumns,
  listField: string,
  withPages = false,
  style?: string,
): string {
  const ownStyle = style?.replace('table{width:100%', 'table{width:94%') ?? standardStyle
  const { head, body } = tableParts(rows, columns, listField, withPages)
  const table = `<table><thead style="font-weight:bold">${head}</thead><tbody>${body}</tbody></table>`
  return `${ownStyle}<body><h3>${escapeHtml(title)}</h3>${table}</body>`
}

function tableParts(rows: PrintRow[], columns: PrintColumns, listField: string, withPages: boolean) {
  const [first] = columns
  if (first && 'colkey' in first) return stacked(columns as PrintColumn[], rows, listField)
  const table = Array.isArray(first)
    ? underOwnHeadings(columns as PrintColumn[][], withPages)
    : underPlainHeadings(columns as PrintColumn[], withPages)
  const dataColumns = table.columns.filter(({ prop }) => prop !== 'seq')
  const data = rows
    .filter((record) => !isTotalRow(record))
    .map((record, at) =>
      row([
        cell('td', String(at + 1)),
        ...dataColumns.map((column) =>
          cell('td', valueText(record[column.prop ?? ''], column, listField), { class: column.prop }),
        ),
      ]),
    )
  return { head: table.head, body: data.join('') + table.total }
}
