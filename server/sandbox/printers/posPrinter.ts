import type { PosPrinterModule } from '../../../src/print/drivers/plugIns'
import { drawCode } from './cpcl'
import type { Printer, Printers } from './printers'
import type { Roll } from './roll'

type Kind = Parameters<PosPrinterModule['PrinterInit']>[0]
interface Job {
  printer?: Printer
  roll?: Roll
  size?: [number, number]
}

const builtIn: Partial<Record<Kind, string>> = { SunMiPrinter: 'sunmi', HPRTPrinter: 'usb' }
/** One step of paper, in dots. */
const step: Partial<Record<Kind, number>> = { HPRTPrinter: 8 }
const alignments = ['left', 'centre', 'right'] as const

/** The shell's plug-in for built-in, USB and network printers. It knows only the arguments of each call. */
export function posPrinterModule(printers: Printers): PosPrinterModule {
  const jobs = new Map<Kind, Job>()
  const connect = (kind: Kind, id?: string) => void jobs.set(kind, { printer: printers.get(id ?? '') })
  const roll = (kind: Kind) => {
    const job = jobs.get(kind)
    if (!job?.printer) throw new Error(`${kind} is not connected`)
    return (job.roll ??= job.printer.newRoll())
  }
  const answer = (kind: Kind, reply: (answer: { code: number }) => void) => {
    const printer = jobs.get(kind)?.printer
    if (printer?.condition !== 'silent') reply({ code: printer?.isReady ? 1 : 0 })
  }
  const print = (kind: Kind) => {
    const job = jobs.get(kind)
    if (job?.roll && job.printer?.isReady) job.printer.out(job.roll, job.size)
    if (job) job.roll = undefined
  }
  return {
    PrinterInit: (kind) => void jobs.delete(kind),
    StartConnect: (kind) => connect(kind, builtIn[kind]),
    StartConnectWifi: (ip, kind) => connect(kind, ip),
    StartConnect_LabelIP: (ip, kind) => connect(kind, ip),
    IsConnect: (reply, kind) => answer(kind, reply),
    IsConnect_Label: (reply, kind) => answer(kind, reply),
    CloseConnect: (kind) => void jobs.delete(kind),
    CloseConnect_Label: (kind) => void jobs.delete(kind),
    PrintInit: () => {},
    PrintText: (text, bold, align, size, _spacing, _lineSpacing, kind) =>
      roll(kind).write(text, { bold, align: alignments[align], size }),
    PrintPicture(base64, _align, width, height, kind) {
      roll(kind).align = 'centre'
      roll(kind).image(base64, width, height)
    },
    PrintDividingLine: (style, width, kind) => roll(kind).rule(width, !style),
    AddFeedLine: (amount, kind) => roll(kind).feed(amount * (step[kind] ?? 1)),
    AddCutterPaperFeeding: (_mode, feed, kind) => roll(kind).feed(feed),
    StartPrint: print,
    LabelInit(width, height, _gap, kind) {
      jobs.set(kind, { ...jobs.get(kind), roll: undefined, size: [width, height] })
    },
    PrintText_Label: (x, y, text, size, kind) => roll(kind).place(text, x, y, size * 16),
    StartPrint_Label: print,
    initLabelStyle(_width, _height, _gap, _first, _second, _third, kind) {
      jobs.set(kind, { ...jobs.get(kind), roll: undefined })
    },
    renderText: (text, x, y, font, _rotation, _wide, high, _align, _flag, kind) =>
      roll(kind).place(text, x, y, high * (font === 'GBK_24x24' ? 24 : 16)),
    renderBarCode: (code, x, y, _type, height, width, _text, _rotation, kind) =>
      drawCode(roll(kind), code, { x, y, height, width: width * 2, hasText: true }),
    printLabel(copies, _flag, kind) {
      const { printer, roll: label } = jobs.get(kind) ?? {}
      for (let copy = 0; copy < copies; copy++) if (label && printer?.isReady) printer.out(label)
    },
    OpenDrawer: () => {},
  }
}
