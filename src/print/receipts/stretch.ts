import { pixels } from '../service/wire'
import type { Argument, Statement } from '../template/statements'

/** The lists that a receipt may repeat, from the top of the paper down. */
const lists = { order: ['detailList', 'payList'], list: ['dtls', 'pays', 'coupons', 'cards'] }
export type ReceiptKind = keyof typeof lists

const rowHeight = 24
const leastSpacing = 28
/** The arguments that contain a top, for the items that move down below a longer list. */
const tops: Record<string, number[]> = { ADD_PRINT_TEXT: [0], ADD_PRINT_TEXTA: [1], ADD_PRINT_LINE: [0, 2] }

const isDataText = ({ name, args }: Statement) => name === 'ADD_PRINT_TEXTA' && args.length > 4
const rowsOf = (list: string) => (statement: Statement) =>
  isDataText(statement) && String(statement.args[0]).startsWith(`${list}*`)

const withArgument = (statement: Statement, at: number, value: Argument) => ({
  ...statement,
  args: statement.args.map((argument, index) => (index === at ? value : argument)),
})

/** Stretches a receipt, which is designed for one row of each list, to the rows that the record has. */
export function stretched(
  statements: Statement[],
  record: Record<string, unknown>,
  kind: ReceiptKind = 'order',
): Statement[] {
  const spacings = new Map(
    lists[kind].map((list) => [
      list,
      Math.max(leastSpacing, ...statements.filter(rowsOf(list)).map(({ args }) => pixels(args[4]))),
    ]),
  )
  let laidOut = statements.map((statement) =>
    isDataText(statement) ? withArgument(statement, 4, rowHeight) : statement,
  )
  for (const list of lists[kind]) {
    const top = pixels(laidOut.find(rowsOf(list))?.args[1] ?? 0)
    const rows = record[list]
    if (!top || !Array.isArray(rows)) continue
    const growth = (rows.length - 1) * spacings.get(list)!
    laidOut = laidOut.map((statement) =>
      (tops[statement.name] ?? []).reduce((moved, at) => {
        const now = pixels(moved.args[at])
        return now > top ? withArgument(moved, at, now + growth) : moved
      }, statement),
    )
  }
  return laidOut
}
