import { onNativeEvent, plugin, toast } from '@/platform'
import { isPicture, type Block, type Line, type Picture } from '../paper/block'
import { handheldLayout } from '../paper/layout'
import type { Driver } from '../queue/task'
import { drawPieces, type Drawings } from './drawPieces'
import { inPortions } from './inPortions'
import { defaultTemplate } from './plainHandheld'
import type { LcPrinter, Text } from './plugIns'

/** These blanks fill a line, whatever the text's width. */
const fill = ' '.repeat(86)
const rule: Partial<Text> = { content: '_'.repeat(48), isUnderLine: true }

function pen(printer: LcPrinter) {
  const put = (text: Partial<Text>) =>
    printer.printText2({ offset: 1, fontSize: 2, isBold: false, isUnderLine: false, content: '', ...text })
  const space = (lines = 1) => printer.printLine({ line_length: lines })
  return {
    put,
    space,
    rule: (style: Partial<Text> = {}) => put({ ...rule, ...style }),
    write(lines: Block['lines'], style: Partial<Text> = {}) {
      for (const line of lines) {
        if (!isPicture(line)) put({ content: handheldLayout.line(line) + fill, ...style })
        else {
          printer.printBitmap({ offset: 2, base64: line.base64 })
          space()
        }
      }
    },
    picture: ({ base64 }: Picture) => printer.printBitmap({ offset: 2, base64 }),
  }
}
export type HandheldPen = ReturnType<typeof pen>
type Pen = HandheldPen

const text = (line: Line | Picture) => (line as Line)[0]
const pictures = (lines: Block['lines']) => lines.filter(isPicture)

const sale: Drawings<Pen>['sale'] = {
  logo: ({ lines }, { write }) => write(lines),
  title: ({ code, lines }, { put }) =>
    lines.forEach((line) =>
      put({ content: text(line) + (/^HEA00[12]$/.test(code) ? fill : ''), offset: 2, fontSize: 6, isBold: true }),
    ),
  subtitle: ({ lines }, { put }) => lines.forEach((line) => put({ content: text(line), offset: 2, fontSize: 4 })),
  emphasisedFields({ lines }, pen) {
    pen.space()
    pen.write(lines, { isBold: true })
    pen.rule()
  },
  headerFields: ({ lines }, { write }) => write(lines),
  middleFields: ({ lines }, { write }) => write(lines),
  lastFields: ({ lines }, { write }) => write(lines),
  goods({ heading, lines }, pen) {
    pen.rule({ isBold: true })
    pen.write([...heading, ...lines])
    pen.rule()
  },
  totals({ lines }, pen) {
    pen.write(lines)
    pen.rule()
  },
  payments({ heading, lines }, pen) {
    pen.space()
    for (const line of heading) pen.put({ content: `${line[0]}\r\n`, isBold: true })
    for (const line of lines) pen.put({ content: `${text(line)}\r\n`, offset: 3 })
    pen.space()
    pen.rule()
  },
  footer({ lines }, pen) {
    pen.space()
    pen.write(lines)
  },
  pictures({ lines }, pen) {
    pen.space()
    for (const picture of pictures(lines)) {
      pen.space()
      if (picture.caption) pen.put({ content: picture.caption, offset: 2 })
      pen.picture(picture)
    }
  },
  receiptLink({ lines }, pen) {
    for (const picture of pictures(lines)) {
      pen.picture(picture)
      pen.put({ content: picture.caption })
      pen.space()
    }
  },
}

function table({ heading, lines }: Block, pen: Pen) {
  pen.write(heading)
  pen.rule()
  pen.write(lines)
  pen.rule()
}

const list: Drawings<Pen>['list'] = {
  title: ({ lines }, { put }) =>
    lines.forEach((line) => put({ content: text(line), offset: 2, fontSize: 6, isBold: true })),
  conditions: ({ lines }, { put }) => lines.forEach((line) => put({ content: text(line) })),
  goods({ heading, lines }, pen) {
    pen.write([...heading, ...lines])
    pen.rule()
  },
  payments: table,
  coupons: table,
  giftCards: table,
  total: ({ lines }, { put }) => lines.forEach((line) => put({ content: `${text(line)}\n`, offset: 3 })),
}

/** Waits for the job's result, longer for more lines. Other messages are shown meanwhile. */
function ended(lines: number) {
  return new Promise<void>((resolve, reject) => {
    const end = (settle: () => void) => {
      clearTimeout(timer)
      stop()
      settle()
    }
    const stop = onNativeEvent<{ key?: number }>('onPrintCallback', (state) => {
      if (state.key === 0) {
        toast('打印成功')
        end(resolve)
      } else if (state.key === 3) end(() => reject(new Error('缺纸')))
      else toast(`state: ${JSON.stringify(state)}`)
    })
    const timer = setTimeout(
      () => end(() => reject(new Error('打印机没有回应，请先看小票是否已经打印'))),
      20_000 + 250 * lines,
    )
  })
}

/** Receipts on the printer that is built into a handheld. */
export const PDAPOSPrinting: Driver = async ({ paper, copies }) => {
  if (paper.kind !== 'sale' && paper.kind !== 'list') return
  const printer = plugin<LcPrinter>('LcPrinter')
  if (!printer) throw new Error('打印机连接失败：本设备没有内置打印机')
  await inPortions(printer, (printer) => {
    printer.initPrinter({})
    for (let copy = 0; copy < copies; copy++) {
      if (paper.plain) defaultTemplate(paper.plain, pen(printer))
      drawPieces(paper, { sale, list }, pen(printer))
      pen(printer).space(8)
    }
  })
  const goods = (paper.plain?.detailList as unknown[] | undefined) ?? []
  const lines = paper.blocks.reduce((sum, block) => sum + block.lines.length, 3 * goods.length)
  const end = ended(copies * lines)
  printer.start()
  await end
}
