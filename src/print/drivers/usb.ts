import { plugin, toast } from '@/platform'
import { isPicture, type Block } from '../paper/block'
import { createLayout, type Layout } from '../paper/layout'
import { NoPrinter } from '../queue/noPrinter'
import type { Driver, PrintTask } from '../queue/task'
import { inTurn } from '../queue/turns'
import type { Preparation } from '../usePrinterReady'
import { drawPieces, type Drawings } from './drawPieces'
import { inPortions } from './inPortions'
import type { PadPrinterModule } from './plugIns'
import { isReady, pollReady } from './pollReady'

const cells: Record<string, number> = { '80mm': 44, '110mm': 54 }
type Side = 'Left' | 'Center' | 'Right'

function pen(printer: PadPrinterModule, layout: Layout) {
  return {
    rule: () => printer.PrintTextLeft(`${'-'.repeat(layout.width - 4)}\n`),
    write(lines: Block['lines'], side: Side = 'Left') {
      for (const line of lines) {
        if (isPicture(line)) printer.PrintPicture(line.base64, 200, 2, 1)
        else printer[`PrintText${side}`](`${layout.line(line)}\n`)
      }
    },
    printer,
  }
}
type Pen = ReturnType<typeof pen>

const withoutRules = ({ heading, lines }: Block, { write }: Pen) => write([...heading, ...lines])
const centred = ({ lines }: Block, { write }: Pen) => write(lines, 'Center')
const withRules = ({ heading, lines, code }: Block, { write, rule }: Pen) => {
  write(heading)
  if (heading.length && code !== 'PI002') rule()
  write(lines)
  rule()
}

const sale: Drawings<Pen>['sale'] = {
  logo: withoutRules,
  title: centred,
  subtitle: centred,
  emphasisedFields: withRules,
  headerFields: withoutRules,
  middleFields: withoutRules,
  lastFields: withRules,
  goods: withRules,
  totals: withRules,
  payments({ heading, lines }, { write, rule }) {
    if (!heading.length) return
    write(heading)
    write(lines, 'Right')
    rule()
  },
  footer: withoutRules,
  pictures({ lines }, { printer, write }) {
    for (const { base64, caption } of lines.filter(isPicture)) {
      if (caption) write([[caption]], 'Center')
      printer.PrintPicture(base64, 200, 2, 0)
    }
  },
  receiptLink({ lines }, { write }) {
    write(lines)
    write(
      lines.filter(isPicture).map(({ caption = '' }) => [caption]),
      'Center',
    )
  },
}

const list: Drawings<Pen>['list'] = {
  title: centred,
  conditions: withoutRules,
  goods: withRules,
  payments: withoutRules,
  coupons: withoutRules,
  giftCards: withoutRules,
  total: ({ lines }, { write }) => write(lines, 'Right'),
}

/** Connects again if the connection was lost. */
async function connect(printer: PadPrinterModule) {
  const isThere = await new Promise<boolean>((resolve) => {
    setTimeout(() => resolve(false), 1000)
    printer.IsConnect((reply) => resolve(isReady(reply)))
  })
  if (isThere) return
  toast('正在连接USB打印机，请稍候…', { duration: 12_000 })
  printer.PadPrinterDestroy()
  printer.StartConnect()
  if (!(await pollReady((answer) => printer.IsConnect(answer), { times: 12 }))) throw new NoPrinter()
  toast('USB打印机已连接')
}

function usbPrinter() {
  const printer = plugin<PadPrinterModule>('PadPrinterModule')
  if (!printer) throw new Error('打印机配置错误：本设备不能连接USB打印机')
  return printer
}

/** Receipts on a printer at the till's USB socket. */
export const DynamicTemplateUSBBeCurrentDefaultPrinting: Driver = (task) =>
  inTurn('PadPrinterModule', () => print(task))

async function print({ paper, copies }: Pick<PrintTask, 'paper' | 'copies'>) {
  if (paper.kind !== 'sale' && paper.kind !== 'list') return
  const printer = usbPrinter()
  await connect(printer)
  const layout = createLayout(cells[paper.size ?? ''] ?? 30)
  await inPortions(printer, (printer) => {
    for (let copy = 0; copy < copies; copy++) {
      printer.PrintInit()
      drawPieces(paper, { sale, list }, pen(printer, layout))
      for (let line = 0; line < 5; line++) printer.PrintTextCenter('    \n')
      printer.CutPaper()
      printer.StartPrint()
    }
  })
}

/** Connects again each time the till is opened. */
export const preparation: Preparation = {
  begin: () =>
    inTurn('PadPrinterModule', async () => {
      const printer = usbPrinter()
      printer.PadPrinterDestroy()
      printer.StartConnect()
    }),
  end: () => inTurn('PadPrinterModule', async () => usbPrinter().PadPrinterDestroy()),
}
