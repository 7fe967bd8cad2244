import type { CSNPrinterModule, LcPrinter, PadPrinterModule } from '../../../src/print/drivers/plugIns'
import type { Printer } from './printers'
import type { Roll } from './roll'

const sides = ['left', 'centre', 'right'] as const

/** The printer of a handheld. Its type is proportional, so a space is half as wide as a digit. */
export function lcPrinter(printer: Printer, tell: (state: { key: number }) => void): LcPrinter {
  let roll: Roll
  return {
    initPrinter: () => void (roll = printer.newRoll()),
    printText2: ({ offset, fontSize, isBold: bold, isUnderLine: underline, content }) =>
      roll.write(`${content.trimEnd()}\n`, {
        size: fontSize * 8,
        bold,
        underline,
        blank: 0.5,
        align: sides[offset - 1],
      }),
    printBitmap({ base64 }) {
      roll.align = 'centre'
      roll.image(base64, 200, 200)
    },
    printLine: ({ line_length: lines }) => roll.feed(lines * 16),
    start() {
      if (printer.condition === 'silent' || printer.condition === 'off') return
      if (printer.isReady) printer.out(roll)
      tell({ key: printer.isReady ? 0 : 3 })
    },
  }
}

/** The printer of the all-in-one till. It prints at once. After six line feeds in a row the paper is torn off. */
export function csnPrinter(printer: Printer): CSNPrinterModule {
  let roll = printer.newRoll()
  let feeds = 0
  return {
    Connect(_settings, connected) {
      if (printer.condition !== 'silent') connected({ code: printer.isReady ? 1 : 0 })
    },
    POS_Reset: () => void (roll = printer.newRoll()),
    POS_SetBasic: () => {},
    POS_S_Align: (side) => void (roll.align = sides[side]),
    POS_TextOut(text, _first, _second, wide, _high, _fifth, style) {
      feeds = 0
      roll.write(text, { size: wide ? 48 : 24, bold: style === 8, underline: style === 256 })
    },
    POS_FeedLine() {
      roll.newLine()
      if (++feeds === 6) printer.out(roll)
    },
    POS_PrintPicture: (base64, width) => roll.image(base64, width, width),
  }
}

/** A printer on the till's USB socket. */
export function padPrinter(printer: Printer): PadPrinterModule {
  let isConnected = false
  let roll = printer.newRoll()
  const write = (align: (typeof sides)[number]) => (text: string) => roll.write(text, { align })
  return {
    IsConnect(answer) {
      if (printer.condition !== 'silent') answer({ code: isConnected && printer.isReady ? 1 : 0 })
    },
    PadPrinterDestroy: () => void (isConnected = false),
    StartConnect: () => void (isConnected = true),
    PrintInit: () => void (roll = printer.newRoll()),
    PrintTextLeft: write('left'),
    PrintTextCenter: write('centre'),
    PrintTextRight: write('right'),
    PrintPicture(base64, width) {
      roll.align = 'centre'
      roll.image(base64, width, width)
    },
    CutPaper: () => {},
    StartPrint: () => printer.out(roll),
  }
}
