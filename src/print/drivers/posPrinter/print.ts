import type { Driver, Paper } from '../../queue/task'
import { isPicture, type Block, type Line, type Picture } from '../../paper/block'
import { createLayout } from '../../paper/layout'
import { withPosPrinter } from './connect'
import { drawPieces, type Drawings } from '../drawPieces'
import { inPortions } from '../inPortions'
import { kitchenTicket } from './kitchen'
import { pen, type Pen, type Style } from './pen'

const cells: Record<string, number> = { '80mm': 48, '110mm': 58 }

const text = (line: Line | Picture) => line as Line
const [centre, right] = [1, 2] as const

/** How each piece of a sales receipt is drawn. */
const sale: Drawings<Pen>['sale'] = {
  logo: ({ lines }, { picture, feed }) => lines.forEach((line) => isPicture(line) && (picture(line, 300), feed())),
  title({ lines }, { write, feed }) {
    feed()
    lines.forEach((line) => write(text(line), { align: centre, size: 34 }))
  },
  subtitle({ lines }, { write, feed }) {
    feed()
    lines.forEach((line) => write(text(line), { align: centre, size: 24, end: '' }))
  },
  emphasisedFields({ lines }, pen) {
    fields(lines, pen, { bold: true, end: '\n\n' })
    pen.rule()
  },
  headerFields: ({ lines }, pen) => fields(lines, pen, { end: '\n\n' }),
  middleFields: ({ lines }, pen) => fields(lines, pen, { end: '\n\n' }),
  lastFields({ lines }, pen) {
    fields(lines, pen)
    pen.rule()
  },
  goods: withRule,
  totals: withRule,
  payments({ heading, lines }, { write, rule }) {
    if (!heading.length) return
    heading.forEach((line) => write(line))
    lines.forEach((line) => write(text(line), { align: right }))
    rule()
  },
  footer: ({ lines }, { write }) => lines.forEach((line) => write(text(line))),
  pictures({ lines }, { picture, feed }) {
    lines.forEach((line) => isPicture(line) && picture(line, 300))
    feed()
  },
  receiptLink: ({ lines }, { write, picture }) =>
    lines.forEach((line) => isPicture(line) && (picture(line, 300), write([line.caption ?? ''], { align: centre }))),
}

/** Prints values with their labels. The receipt's number may be among them as a picture. */
function fields(lines: Block['lines'], { write, picture, feed }: Pen, style: Style = {}) {
  for (const line of lines)
    if (isPicture(line)) {
      picture(line, 150)
      feed()
    } else write(line, style)
}

/** The titles above a rule, if there are any, then the lines and another rule. */
function withRule({ heading, lines }: Block, { write, rule }: Pen) {
  heading.forEach((line) => write(line))
  if (heading.length) rule()
  lines.forEach((line) => write(text(line)))
  rule()
}

function takings({ heading, lines }: Block, { write, rule }: Pen) {
  for (const line of [...heading, ...lines]) write(text(line))
  rule()
}

/** Draws the parts of a list. */
const list: Drawings<Pen>['list'] = {
  title: ({ lines }, { write }) => lines.forEach((line) => write(text(line), { align: centre, size: 34 })),
  conditions: ({ lines }, { write }) => lines.forEach((line) => write(text(line), { end: '\n\n' })),
  goods: withRule,
  payments: takings,
  coupons: takings,
  giftCards: takings,
  total: ({ lines }, { write }) => lines.forEach((line) => write(text(line), { align: right, feed: false })),
}

function draw(paper: Exclude<Paper, { kind: 'label' | 'page' }>, pen: Pen) {
  if (paper.kind === 'kitchen') return kitchenTicket(paper.lines, pen)
  drawPieces(paper, { sale, list }, pen)
  pen.end(6)
}

/** Receipts, lists and kitchen tickets on built-in, USB and network printers. */
export const printReceipt: Driver = (task) =>
  withPosPrinter(task, (printer, kind, feed) =>
    inPortions(printer, (printer) => {
      const { paper, copies } = task
      if (paper.kind === 'label' || paper.kind === 'page') return
      const layout = createLayout(paper.kind === 'kitchen' ? 30 : (cells[paper.size ?? ''] ?? 30))
      for (let copy = 0; copy < copies; copy++) draw(paper, pen(printer, kind, feed, layout))
    }),
  )
