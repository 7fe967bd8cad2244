import { pixels } from '../service/wire'
import { readStatement, type Statement } from './statements'

const isStyle = (statement?: Statement): statement is Statement => statement?.name === 'SET_PRINT_STYLEA'

/** Whether the styles that follow tie the item to another one. */
function hasLinkedItem(statements: (Statement | undefined)[], from: number): boolean {
  const statement = statements[from]
  return isStyle(statement) && (statement.args[1] === 'LinkedItem' || hasLinkedItem(statements, from + 1))
}

/** Where the repeated rows stand and how far apart they are, and where a table goes on after a page's end. */
function scan(statements: (Statement | undefined)[]) {
  let rows: { list: string; top: number } | undefined
  let step = 28
  let continuation: number | undefined = 0
  let item: Statement | undefined

  statements.forEach((statement, index) => {
    if (!isStyle(statement)) item = statement
    if (!statement) return
    const { name, args } = statement
    const key = String(args[0])
    if (name === 'ADD_PRINT_TEXTA' && key.includes('*')) {
      const [list, , ownStep = args[4]] = key.split('*')
      rows = { list, top: pixels(args[1]) }
      if (pixels(ownStep) > step) step = pixels(ownStep)
    }
    if (!isStyle(statement) || args[1] !== 'ItemType' || continuation === undefined) return
    // A heading that every page repeats leaves the tables where they are.
    if (String(args[2]) === '1') continuation = undefined
    else if (/^[23]$/.test(String(args[2])) && item && !hasLinkedItem(statements, index + 1)) {
      const [top, height] = { ADD_PRINT_TEXTA: [1, 4], ADD_PRINT_TEXT: [0, 3] }[item.name] ?? []
      if (top !== undefined)
        continuation = Math.max(continuation, pixels(item.args[top]) + pixels(item.args[height]) + 10)
    }
  })
  return { rows, step, continuation }
}

/** The arguments that contain a top, for the items that move down below a longer list. */
const tops: Record<string, number[]> = {
  ADD_PRINT_TEXTA: [1],
  ADD_PRINT_BARCODEA: [1],
  ADD_PRINT_TEXT: [0],
  ADD_PRINT_LINE: [0, 2],
}

/** Moves what stands below the repeated rows by as many rows as the record has, and says how tables go on. */
export function SET_NEW_PRINT_CONTENT(template: string, record: Record<string, unknown>): string {
  const lines = template.split(/\r\n|\n|\r/)
  const statements = lines.map((line) => readStatement(line))
  const { rows, step, continuation } = scan(statements)
  const list = rows && record[rows.list]
  const shift = ((Array.isArray(list) ? list.length : 0) - 1) * step

  const shiftTop = (line: string, statement: Statement, topIndex: number) => {
    const currentTop = pixels(statement.args[topIndex])
    if (!rows || !(currentTop > rows.top)) return line
    const { text, at } = statement.rawArgs[topIndex]
    return line.slice(0, at) + (currentTop + shift) + line.slice(at + text.length)
  }
  return lines
    .flatMap((line, index) => {
      const statement = statements[index]
      if (!statement) return line
      if (statement.name === 'ADD_PRINT_TABLE' && continuation !== undefined) {
        const offset = pixels(statement.args[0]) - (continuation || 10)
        const goesOn = continuation > 0 ? !Number.isNaN(offset) : offset > 0
        return goesOn ? [line, `LODOP.SET_PRINT_STYLEA(0, "Offset2Top", ${-offset});`] : line
      }
      // Begins with the last argument, so that the positions of the others stay valid.
      return [...(tops[statement.name] ?? [])]
        .reverse()
        .reduce((text, topIndex) => shiftTop(text, statement, topIndex), line)
    })
    .join('\n')
}
