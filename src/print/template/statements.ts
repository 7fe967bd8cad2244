export type Argument = string | number

/** One command of a print template: an operation's name and its literal arguments. */
export interface Statement {
  name: string
  args: Argument[]
  /** The arguments as they stand in the template, with their quotes, and where. */
  rawArgs: { text: string; at: number }[]
  end: number
}

const opening = /\s*LODOP\.(\w+)\s*\(\s*/y
const argument = /(?:(-?\d+(?:\.\d+)?)|"((?:[^"\\]|\\.)*)")\s*/y
const separator = /,\s*/y
const closing = /\)\s*;?/y

function match(pattern: RegExp, text: string, at: number) {
  pattern.lastIndex = at
  return pattern.exec(text)
}

/**
 * Reads the statement that begins at `from`. Templates are data, so only literals are accepted as arguments, and
 * nothing is run. Texts are assumed to have no line breaks: "\n" would be printed as "n".
 */
export function readStatement(text: string, from = 0): Statement | undefined {
  const head = match(opening, text, from)
  if (!head) return undefined
  const statement: Statement = { name: head[1], args: [], rawArgs: [], end: from + head[0].length }
  for (let more = !match(closing, text, statement.end); more;) {
    const found = match(argument, text, statement.end)
    if (!found) return undefined
    const [whole, number, quoted] = found
    statement.args.push(quoted === undefined ? Number(number) : quoted.replace(/\\(.)/g, '$1'))
    statement.rawArgs.push({ text: whole.trimEnd(), at: statement.end })
    statement.end += whole.length
    const comma = match(separator, text, statement.end)
    statement.end += comma?.[0].length ?? 0
    more = !!comma
  }
  const end = match(closing, text, statement.end)
  if (!end) return undefined
  statement.end += end[0].length
  return statement
}

/** All statements of a template. An unreadable one is left out, and reading continues after it. */
export function readTemplate(template: string): { statements: Statement[]; unreadable: string[] } {
  const text = template.replace(/\r\n|\n|\r/g, '').trim()
  const statements: Statement[] = []
  const unreadable: string[] = []
  for (let at = 0; at < text.length;) {
    const statement = readStatement(text, at)
    if (statement) {
      statements.push(statement)
      at = statement.end
      continue
    }
    const end = text.indexOf(');', at)
    unreadable.push(text.slice(at, end < 0 ? undefined : end + 2).trim())
    at = end < 0 ? text.length : end + 2
  }
  return { statements, unreadable }
}

/** The arguments of a command line as texts. */
export const STRING_CONVERSION = (line: string): string[] => readStatement(line)?.args.map(String) ?? []
