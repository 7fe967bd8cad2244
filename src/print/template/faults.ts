import { isAllowed } from './build'
import type { PrintRecord } from './columns'
import type { readTemplate } from './statements'

/** Commands of a designer that the app gives itself: leaving them out changes nothing on the paper. */
const ownToTheApp = /^(PREVIEW|PRINT(A|_DESIGN|_SETUP)?|SET_PRINT(ER_INDEX|_PAGESIZE|_MODE|_COPIES)|SET_PREVIEW_WINDOW|NewPageA?)$/i

const operationOf = (line: string) => /^LODOP\.(\w+)/.exec(line)?.[1] ?? line.slice(0, 30)

/** A bill without a date has no texts of it either. */
const isKnown = (record: PrintRecord, field: string) => field in record || field.replace(/_(time|date|total)$/, '') in record

/** What a template asks for in vain: commands that nobody may give, and fields that the bill doesn't have. */
export function templateFaults({ statements, unreadable }: ReturnType<typeof readTemplate>, record: PrintRecord) {
  const names = [...statements.map(({ name }) => name).filter((name) => !isAllowed(name)), ...unreadable.map(operationOf)]
  const fields = statements
    .filter(({ name, args }) => (name === 'ADD_PRINT_TEXTA' && args.length > 5) || name.startsWith('ADD_PRINT_BARCODE'))
    .map(({ args }) => String(args[0]).split(/[*%]/)[0])
  const unique = (texts: string[]) => [...new Set(texts)]
  return {
    commands: unique(names.filter((name) => !ownToTheApp.test(name))),
    fields: unique(fields.filter((field) => !isKnown(record, field))),
  }
}
