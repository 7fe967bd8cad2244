import type { PrintColumn, PrintRecord, PrintRow, TemplatePlugin } from './columns'
import { PRINT_TABLE } from './printTable'
import type { Statement } from './statements'

interface TableData {
  record: PrintRecord
  plugin: TemplatePlugin
  /** Several bills are printed in one job. */
  many: boolean
}

export const rowsOf = (record: PrintRecord, list: string) =>
  Array.isArray(record[list]) ? (record[list] as PrintRow[]) : []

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

/** A table as its template names it. */
interface NamedTable {
  list: string
  /** Missing if the bill defines them. */
  columns?: PrintColumn[]
  /** Designed as HTML: it stays in its place and has its own style. */
  isDesigned?: boolean
  style?: string
}

/** A mark within the HTML names the list: `[[tableData+条码:barcode,数量:qty]]`. */
function readDesigned(content: string, plugin: TemplatePlugin): NamedTable | undefined {
  const [, list, columns] = /\[\[([^+\]]*)\+(.*?)\]\]/.exec(content) ?? []
  if (list === undefined) return undefined
  const pairs = columns.split(',')
  plugin.tableColumnHandler?.(pairs)
  const [style] = /^\s*<style>.*?<\/style>/.exec(content) ?? []
  return {
    list,
    columns: pairs.map((pair) => ({ label: pair.split(':')[0], prop: pair.split(':')[1] })),
    isDesigned: true,
    style,
  }
}

/** A list with its columns: `tableData/条码:barcode/数量:件:qty`. */
function readNamed(content: string): NamedTable {
  const [list, ...columns] = splitAt('/', content)
  return {
    list: unescaped(list),
    columns: columns.map((column) => {
      const texts = splitAt(':', column).map(unescaped)
      return { label: texts[0], prop: texts[texts.length - 1], subLabel: texts.slice(1, -1) }
    }),
  }
}

export function readTable({ args, rawArgs }: Statement, plugin: TemplatePlugin): NamedTable | undefined {
  const content = String(args[4] ?? '')
  if (content.includes('<tfoot>')) return readDesigned(content, plugin)
  // Reads the raw text, because its backslashes show which separators belong to a name.
  return content.includes('/') ? readNamed(rawArgs[4].text.slice(1, -1)) : { list: content }
}

/** The markup of a table command, and whether it moves with its bill; nothing where its list is unknown. */
export function tableOf(
  statement: Statement,
  { record, plugin, many }: TableData,
): { markup: string; moves: boolean } | undefined {
  const table = readTable(statement, plugin)
  if (!table) return undefined
  const { list, isDesigned = false, style } = table
  const columns = table.columns ?? (plugin[`${list}Column`] as TemplatePlugin[`${string}Column`] | undefined)
  if (!columns || (typeof columns === 'function' && !many)) return undefined
  const rows = rowsOf(record, list)
  const { cols, data } = typeof columns === 'function' ? columns(rows) : { cols: columns, data: rows }
  return { markup: PRINT_TABLE('', data, cols, '', many && !isDesigned, style), moves: !isDesigned }
}
