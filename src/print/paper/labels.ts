import { dateText, FLOAT_CALC, serverTime } from '@/common'
import { rowsOf } from './block'
import { labelPieces, piecesOf, type LabelPiece } from './pieces'
import { readSettings, textOf, type PrintTemplate, type PrintValues } from './template'

/** A text on a label: where it begins, in dots, and how large it is. */
export type LabelText = [x: number, y: number, text: string, size: number]

/** The texts on the label of one piece. */
interface Label {
  productName: string
  property: string
  /** "1/3": which piece of how many. */
  count: string
}

/** "改2,少糖" says that two dishes of a line were changed. On the label of one dish it says whether that one was: "改,少糖". */
const wishOf = (wish: unknown, index: number) =>
  textOf(wish).replace(/(^|,)改([\d.]+)(,|$)/, (_mark, before: string, changedQty: string, after: string) =>
    index < Number(changedQty) ? `${before}改${after}` : after && before,
  )

/** A label for each piece that is still to be served. */
function labelsOf({ detailList }: PrintValues): Label[] {
  const served = rowsOf(detailList)
    .map((line) => ({ line, left: FLOAT_CALC.subtract(Number(line.qty) || 0, Number(line.rejQty) || 0) }))
    .filter(({ left }) => left > 0)
  const total = served.reduce((sum, { left }) => FLOAT_CALC.add(sum, left), 0)
  return served
    .flatMap(({ line, left }) =>
      Array.from({ length: Math.ceil(left) }, (_, index) => ({ line, wish: wishOf(line.productProperty, index) })),
    )
    .map(({ line, wish }, at) => ({
      productName: textOf(line.productName),
      property: [wish, line.specValueName].filter((part) => part).join(','),
      count: `${at + 1}/${total}`,
    }))
}

function greetingOf(hour: number) {
  if (hour < 5 || hour >= 18) return '晚上好'
  if (hour < 12) return '早上好'
  return hour < 14 ? '中午好' : '下午好'
}

interface Settings {
  itemValue?: boolean
  /** Prints the piece larger; for a greeting, the code of its type. */
  boldValue?: string | boolean
  inputValue?: string
}

/** Draws one label; each line begins below the one before. */
function drawLabel(
  pieces: { piece: LabelPiece; settings: Settings }[],
  label: Label,
  values: PrintValues,
  now: Date,
): LabelText[] {
  const texts: LabelText[] = []
  const top = 10
  let y = top
  const put = (text: string, size: number, lineHeight: number, x = 30, above = 0) => {
    texts.push([x, y - above, text, size])
    y += lineHeight
  }
  for (const {
    piece,
    settings: { itemValue: isOn, boldValue, inputValue = '' },
  } of pieces) {
    const size = boldValue ? 1.5 : 1
    const draw: Record<LabelPiece, () => void> = {
      greeting: () =>
        put(
          [boldValue === 'STI002' ? inputValue : greetingOf(now.getHours()), textOf(values.memberName)]
            .filter(Boolean)
            .join(','),
          1,
          30,
          150,
        ),
      ticketNumber: () => put(textOf(values.ticketNo), boldValue ? 2.5 : 2, 30),
      count: () => put(label.count, size, 30, pieces.some((other) => other.piece === 'ticketNumber') ? 150 : 0, 16),
      productName: () => put(label.productName, boldValue ? 2.5 : 1.5, 45),
      property: () => put(label.property, size, 35),
      printTime: () => put(values.printTime ? dateText(textOf(values.printTime), 'Y-m-d H:i:s') : '', size, 35),
      note: () => (inputValue.match(/.{1,10}/gsu) ?? []).forEach((part) => put(part, size, 30)),
      table() {
        const tableName = textOf(values.tableName)
        if (tableName) texts.push([30, top, `【${tableName}】`, size])
        if (y === top) y += 30
      },
    }
    if (isOn) draw[piece]()
    // The number and the count keep their space even when they are off.
    else if (piece === 'ticketNumber' || piece === 'count') y += 30
  }
  return texts
}

/** The labels of an order, each as its texts. */
export function labelPaper(template: PrintTemplate, values: PrintValues, now = serverTime()): LabelText[][] {
  const pieces = piecesOf(template, labelPieces).map(({ piece, itemValue }) => ({
    piece,
    settings: readSettings<Settings>(itemValue),
  }))
  return labelsOf(values).map((label) => drawLabel(pieces, label, values, now))
}
