import { plugin } from '@/platform'
import type { ReadyAnswer } from '../pollReady'

/** Which printer a call is for. */
export type PluginKind = 'SunMiPrinter' | 'HPRTPrinter' | 'GPLabelPrinter'
type Of<Args extends unknown[] = []> = (...args: [...Args, kind: PluginKind]) => void

/** The shell's plug-in for built-in, USB and network printers. A job begins with `PrinterInit`; what was added comes out with `StartPrint`. */
export interface PosPrinterModule {
  PrinterInit: Of
  StartConnect: Of
  StartConnectWifi: Of<[ip: string]>
  StartConnect_LabelIP: Of<[ip: string]>
  IsConnect: Of<[answer: ReadyAnswer]>
  IsConnect_Label: Of<[answer: ReadyAnswer]>
  CloseConnect: Of
  CloseConnect_Label: Of
  PrintInit: Of
  PrintText: Of<[text: string, bold: boolean, align: 0 | 1 | 2, size: number, spacing: number, lineSpacing: number]>
  PrintPicture: Of<[base64: string, align: 1, width: number, height: number]>
  PrintDividingLine: Of<[style: number, width: number]>
  AddFeedLine: Of<[amount: number]>
  AddCutterPaperFeeding: Of<[mode: 1, feed: 10]>
  StartPrint: Of
  LabelInit: Of<[width: number, height: number, gap: 1]>
  PrintText_Label: Of<[x: number, y: number, text: string, size: number]>
  StartPrint_Label: Of
  OpenDrawer: Of
}

export function posPrinter() {
  const found = plugin<PosPrinterModule>('PosPrinterModule')
  if (!found) throw new Error('打印机配置错误：本设备没有这种打印机')
  return found
}
