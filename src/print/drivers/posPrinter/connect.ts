import type { PrintTask } from '../../queue/task'
import { NoPrinter } from '../../queue/noPrinter'
import { inTurn } from '../../queue/turns'
import { pollReady } from '../pollReady'
import type { PluginKind, PosPrinterModule } from '../plugIns'
import { posPrinter } from './plugin'

interface Way {
  kind: PluginKind
  /** The printer is reached by its network address; it is neither built in nor plugged in. */
  hasIp?: boolean
  /** How much paper one step feeds. */
  feed: number
  /** The printer has to be prepared once it is connected. */
  prepares?: boolean
}

/** How to use each printer, by printer type. */
const ways: Record<number, Way> = {
  7: { kind: 'SunMiPrinter', feed: 10, prepares: true },
  8: { kind: 'HPRTPrinter', hasIp: true, feed: 1, prepares: true },
  9: { kind: 'HPRTPrinter', feed: 1 },
  10: { kind: 'HPRTPrinter', hasIp: true, feed: 1, prepares: true },
  11: { kind: 'GPLabelPrinter', hasIp: true, feed: 1 },
}

function begin(printer: PosPrinterModule, { kind, hasIp }: Way, ip: string) {
  printer.PrinterInit(kind)
  if (kind === 'GPLabelPrinter') printer.StartConnect_LabelIP(ip, kind)
  else if (hasIp) printer.StartConnectWifi(ip, kind)
  else printer.StartConnect(kind)
}

type Work = (printer: PosPrinterModule, kind: PluginKind, feed: number) => Promise<void> | void

/** Connects the task's printer for as long as the work takes. */
export const withPosPrinter = (task: Pick<PrintTask, 'printerType' | 'ip'>, work: Work, times?: number) =>
  inTurn('PosPrinterModule', () => connected(task, work, times))

async function connected({ printerType, ip }: Pick<PrintTask, 'printerType' | 'ip'>, work: Work, times = 20) {
  const printer = posPrinter()
  const way = ways[printerType]
  const { kind } = way
  const isLabel = kind === 'GPLabelPrinter'
  begin(printer, way, ip)
  try {
    const ready = await pollReady(
      (answer) => (isLabel ? printer.IsConnect_Label(answer, kind) : printer.IsConnect(answer, kind)),
      { times: isLabel ? 12 : times },
    )
    if (!ready) throw new NoPrinter()
    if (way.prepares) printer.PrintInit(kind)
    await work(printer, kind, way.feed)
  } finally {
    if (isLabel) printer.CloseConnect_Label(kind)
    else printer.CloseConnect(kind)
  }
}
