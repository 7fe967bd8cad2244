import { plugin } from '@/platform'
import { isPicture, type Block, type Line, type Picture } from '../paper/block'
import { createLayout } from '../paper/layout'
import { NoPrinter } from '../queue/noPrinter'
import type { Driver } from '../queue/task'
import { drawPieces, type Drawings } from './drawPieces'
import { inPortions } from './inPortions'
import type { CSNPrinterModule, Look } from './plugIns'
import { isReady } from './pollReady'

const plain: Look = [0, 0, 0, 0, 0, 0]
const large: Look = [0, 0, 1, 1, 0, 0]
const title: Look = [0, 96, 1, 1, 0, 0]
const bold: Look = [0, 0, 0, 0, 0, 8]
const underlined: Look = [0, 0, 0, 0, 0, 256]
const layout = createLayout(30)

function pen(printer: CSNPrinterModule) {
  const out = (text: string, look: Look) => {
    printer.POS_TextOut(text, ...look)
    printer.POS_FeedLine()
  }
  const picture = ({ base64 }: Picture) => {
    printer.POS_PrintPicture(base64, 384, 0, 0)
    printer.POS_FeedLine()
  }
  return {
    printer,
    picture,
    rule() {
      printer.POS_S_Align(0)
      out(' '.repeat(31), underlined)
    },
    write(lines: Block['lines'], look = plain, side: 0 | 1 | 2 = 0) {
      for (const line of lines) {
        if (isPicture(line)) picture(line)
        else {
          printer.POS_S_Align(side)
          out(layout.line(line), look)
        }
      }
    },
  }
}
type Pen = ReturnType<typeof pen>

const closed =
  (look?: Look) =>
  ({ lines }: Block, { write, rule }: Pen) => {
    write(lines, look)
    rule()
  }
const captions = (lines: Block['lines']): Line[] => lines.filter(isPicture).map(({ caption = '' }) => [caption])

const sale: Drawings<Pen>['sale'] = {
  logo: ({ lines }, { write }) => write(lines),
  title: ({ code, lines }, { write }) => write(lines, /^HEA00[12]$/.test(code) ? large : title, 1),
  subtitle({ lines }, { printer, write }) {
    printer.POS_FeedLine()
    write(lines, plain, 1)
    printer.POS_FeedLine()
  },
  emphasisedFields: closed(bold),
  headerFields: ({ lines }, { write }) => write(lines),
  middleFields: ({ lines }, { write }) => write(lines),
  lastFields: closed(),
  goods({ code, heading, lines }, { write, rule }) {
    write(heading)
    if (code !== 'PI002') rule()
    write(lines)
    rule()
  },
  totals: closed(bold),
  payments({ heading, lines }, { write, rule }) {
    if (!heading.length) return
    write(heading)
    write(lines, plain, 2)
    rule()
  },
  footer({ lines }, { printer, write }) {
    write(lines)
    printer.POS_FeedLine()
  },
  pictures: ({ lines }, { write }) => write(lines),
  receiptLink({ lines }, { write }) {
    write(lines)
    write(captions(lines), plain, 1)
  },
}

const takings = ({ heading, lines }: Block, { write }: Pen) => write([...heading, ...lines])

const list: Drawings<Pen>['list'] = {
  title: ({ lines }, { write }) => write(lines, title, 1),
  conditions: ({ lines }, { write }) => write(lines),
  goods({ heading, lines }, { printer, write, rule }) {
    write(heading.slice(0, 1))
    if (heading[0]?.length === 2) printer.POS_FeedLine()
    write(heading.slice(1))
    rule()
    write(lines)
    rule()
  },
  payments: takings,
  coupons: takings,
  giftCards: takings,
  total: ({ lines }, { write }) => write(lines, plain, 2),
}

/** Whether the printer connects within the time that all printers have. */
const connected = (printer: CSNPrinterModule) =>
  new Promise<boolean>((resolve) => {
    const timer = setTimeout(() => resolve(false), 20_000)
    printer.Connect({}, (reply) => {
      clearTimeout(timer)
      resolve(isReady(reply))
    })
  })

/** Receipts on the printer of the all-in-one till. */
export const DynamicTemplateMaybellineDefaultPrinting: Driver = async ({ paper, copies }) => {
  if (paper.kind !== 'sale' && paper.kind !== 'list') return
  const printer = plugin<CSNPrinterModule>('CSNPrinterModule')
  if (!printer) throw new Error('打印机配置错误：本设备不是一体机')
  if (!(await connected(printer))) throw new NoPrinter()
  await inPortions(printer, (printer) => {
    for (let copy = 0; copy < copies; copy++) {
      printer.POS_Reset()
      printer.POS_SetBasic(0, 0, 0, 1, 1)
      drawPieces(paper, { sale, list }, pen(printer))
      for (let line = 0; line < 5; line++) printer.POS_FeedLine()
    }
  })
}
