import type { PrintColumn, PrintColumns, PrintRecord, PrintRow, TemplatePlugin } from './columns'
import { PRINT_TABLE } from './printTable'
import type { Statement } from './statements'

interface TableData {
  record: PrintRecord
  plugin: TemplatePlugin
  /** Several bills go out together. */
  many: boolean
}

const rowsOf = (record: PrintRecord, list: string) => (Array.isArray(record[list]) ? (record[list] as PrintRow[]) : [])

/** Splits at a sign that has no backslash before it. */
function splitAt(sign: string, text: string) {
  const parts = ['']
  for (const [token] of text.matchAll(/\\.|[^]/g)) {
    if (token === sign) parts.push('')
    else parts[parts.length - 1] += token
  }
  return parts
}
const unescaped = (text: string) => text.replace(/\\([/:()"\\])/g, '$1')

/** A table designed as HTML, with a mark for its list: `[[tableData+条码:barcode,数量:qty]]`. */
function designedTable(content: string, { record, plugin }: TableData) {
  const [, list, columns] = /\[\[([^+\]]*)\+(.*?)\]\]/.exec(content) ?? []
  if (list === undefined) return undefined
  const pairs = columns.split(',')
  plugin.tableColumnHandler?.(pairs)
  const [style] = /^\s*<style>.*?<\/style>/.exec(content) ?? []
  const named = pairs.map((pair): PrintColumn => ({ label: pair.split(':')[0], prop: pair.split(':')[1] }))
  return PRINT_TABLE('', rowsOf(record, list), named, '', false, style)
}

/** A list with its columns: `tableData/条码:barcode/数量:件:qty`. */
function namedTable(content: string, { record, many }: TableData) {
  const [list, ...columns] = splitAt('/', content)
  const named = columns.map((column): PrintColumn => {
    const texts = splitAt(':', column).map(unescaped)
    return { label: texts[0], prop: texts[texts.length - 1], subLabel: texts.slice(1, -1) }
  })
  return PRINT_TABLE('', rowsOf(record, unescaped(list)), named, '', many)
}

/** A list whose columns the bill knows. */
function knownTable(list: string, { record, plugin, many }: TableData) {
  const known = plugin[`${list}Column`] as TemplatePlugin[`${string}Column`] | undefined
  const rows = rowsOf(record, list)
  if (typeof known !== 'function') return known && PRINT_TABLE('', rows, known, '', many)
  if (!many) return undefined
  const { cols, data }: { cols: PrintColumns; data: PrintRow[] } = known(rows)
  return PRINT_TABLE('', data, cols, '', true)
}

/** What a table command prints, and whether it moves with its bill; nothing where its list is unknown. */
export function tableOf({ args, written }: Statement, data: TableData): { markup: string; moves: boolean } | undefined {
  const content = String(args[4] ?? '')
  const isDesigned = content.includes('<tfoot>')
  // Its backslashes say which signs belong to a text.
  const markup = isDesigned
    ? designedTable(content, data)
    : content.includes('/')
      ? namedTable(written[4].text.slice(1, -1), data)
      : knownTable(content, data)
  return markup === undefined ? undefined : { markup, moves: !isDesigned }
}
