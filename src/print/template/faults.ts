import { isAllowed } from './build'
import type { PrintRecord, TemplatePlugin } from './columns'
import type { readTemplate, Statement } from './statements'
import { readTable, rowsOf } from './tables'

/** Designer commands that the app issues itself. A template that contains them looks the same on paper without them. */
const ownToTheApp =
  /^(PREVIEW|PRINT(A|_DESIGN|_SETUP)?|SET_PRINT(ER_INDEX|_PAGESIZE|_MODE|_COPIES)|SET_PREVIEW_WINDOW|NewPageA?)$/i

const operationOf = (line: string) => /^LODOP\.(\w+)/.exec(line)?.[1] ?? line.slice(0, 30)

/** A bill without a date also lacks the texts that are made from it. */
const isKnown = (record: PrintRecord, field: string) =>
  field in record || field.replace(/_(time|date|total)$/, '') in record

/**
 * The names in a table that don't exist: its list, or columns that none of the rows has. An empty list says nothing
 * about its columns.
 */
function tableFaults(statement: Statement, record: PrintRecord, plugin: TemplatePlugin): string[] {
  const { list = '[[ ]]', columns } = readTable(statement, plugin) ?? {}
  if (!(list in record) || !(columns ?? plugin[`${list}Column`])) return [list]
  const rows = rowsOf(record, list)
  const names = rows.length ? (columns ?? []).map(({ label = '', prop = label }) => prop) : []
  return names.filter((name) => name !== 'seq' && rows.every((row) => row[name] === undefined))
}

/** The names in a template that don't exist: commands that aren't allowed, and fields that the bill doesn't have. */
export function templateFaults(
  { statements, unreadable }: ReturnType<typeof readTemplate>,
  record: PrintRecord,
  plugin: TemplatePlugin,
) {
  const names = [
    ...statements.map(({ name }) => name).filter((name) => !isAllowed(name)),
    ...unreadable.map(operationOf),
  ]
  const fields = statements
    .filter(({ name, args }) => (name === 'ADD_PRINT_TEXTA' && args.length > 4) || name.startsWith('ADD_PRINT_BARCODE'))
    .map(({ args }) => String(args[0]).split(/[*%]/)[0])
  const tables = statements.filter(({ name }) => name === 'ADD_PRINT_TABLE')
  const unique = (texts: string[]) => [...new Set(texts)]
  return {
    commands: unique(names.filter((name) => !ownToTheApp.test(name))),
    fields: unique([
      ...fields.filter((field) => !isKnown(record, field)),
      ...tables.flatMap((table) => tableFaults(table, record, plugin)),
    ]),
  }
}
