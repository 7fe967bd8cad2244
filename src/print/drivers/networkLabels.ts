import { plugin } from '@/platform'
import { sunmiWifiConnected, sunmiWifiIp } from '../kept'
import { inTurn } from '../queue/turns'
import type { PosPrinterModule } from './plugIns'
import { isReady, pollReady } from './pollReady'

const kind = 'SunMiCloudPrinter'
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const find = () => plugin<PosPrinterModule>('PosPrinterModule')

/** Whether this device reaches label printers in the network. */
export const hasNetworkLabels = () => !!find()

export interface NetworkLabel {
  productName?: string
  productCode?: string
  retailPrice?: number | string | null
  unitName?: string
  specName?: string
  barcode?: string
  productBarcode?: string
}

/** The only layout for this printer; price tags show the price larger. */
function renderSunmiLabel(printer: PosPrinterModule, label: NetworkLabel, isPriceTag: boolean) {
  printer.initLabelStyle(80, 30, 3, 1, 1, 0, kind)
  const write = (text: string, x: number, y: number, scale: number, isChinese: boolean) =>
    text &&
    printer.renderText(
      text,
      x,
      y,
      isChinese ? 'GBK_24x24' : 'ASCII_8x16',
      'ROTATION_0',
      scale,
      scale,
      'AlignStyle.LEFT',
      isChinese ? 1 : 0,
      kind,
    )
  write(`${label.productName ?? ''}${label.productCode ?? ''}`.slice(0, 24), 10, 25, 2, true)
  if ((label.retailPrice ?? '') !== '')
    write(`¥${label.retailPrice}`, isPriceTag ? 180 : 200, isPriceTag ? 120 : 140, isPriceTag ? 4 : 3, true)
  write((label.unitName ?? '').slice(0, 16), 35, 105, 1, false)
  write((label.specName ?? '').slice(0, 16), 35, 145, 1, false)
  const code = label.barcode || label.productBarcode
  if (code) printer.renderBarCode(code, 50, 220, 'BarcodeType.CODE128', 40, 1, 'MID', 'ROTATION_0', kind)
}

/** Runs `act`, and throws `fault` if it fails, since no user understands the plug-ins' own errors. */
function attempt(fault: string, act: () => unknown) {
  try {
    act()
  } catch (error) {
    console.warn('label printer', error)
    throw new Error(fault, { cause: error })
  }
}

/** Asks the printer once whether it is connected. No answer within three seconds means that it isn't. */
const isConnected = (printer: PosPrinterModule) =>
  new Promise<boolean>((resolve) => {
    setTimeout(() => resolve(false), 3000)
    try {
      printer.IsConnect((reply) => resolve(isReady(reply)), kind)
    } catch {
      resolve(false)
    }
  })

async function connect(printer: PosPrinterModule, ip: string) {
  printer.PrinterInit(kind)
  printer.StartConnectWifi(ip, kind)
  let fault: { error?: Error } | undefined
  const ready = await pollReady(
    (answer) => {
      try {
        printer.IsConnect(answer, kind)
      } catch (error) {
        fault = { error: error as Error }
        // Ends the polling; the error is thrown below.
        answer({ code: 1 })
      }
    },
    { times: 12 },
  )
  if (fault) throw new Error(fault.error?.message || 'IsConnect调用异常', { cause: fault.error })
  if (!ready) throw new Error('打印机连接失败(IsConnect未成功)')
  sunmiWifiIp.set(ip)
  sunmiWifiConnected.set(true)
  if (!(await isConnected(printer))) throw new Error('未连接成功')
}

interface Job<Row> {
  ip: string
  isPriceTag: boolean
  /** Called after each row if the printer still answers. */
  printed: (row: Row, copies: number) => void
}

/** Prints labels on a network printer, one row after the other. The first error ends the job. */
export const printNetworkLabels = <Row extends { data: NetworkLabel; qty: number }>(
  rows: Row[],
  { ip, isPriceTag, printed }: Job<Row>,
) =>
  inTurn('PosPrinterModule', async () => {
    const printer = find()
    if (!printer) throw new Error('当前环境不支持商米打印机插件')
    await connect(printer, ip)
    for (const row of rows) {
      const copies = Math.max(1, Number(row.qty) || 0)
      attempt('PrintInit失败', () => printer.PrintInit(kind))
      attempt('绘制标签失败', () => renderSunmiLabel(printer, row.data, isPriceTag))
      attempt('printLabel失败', () => printer.printLabel(copies, 0, kind))
      await pause(1200)
      // The printer doesn't confirm labels. If it no longer answers, this row may have to be printed again.
      if (!(await isConnected(printer))) throw new Error('打印机中途没有响应，请检查电源和纸张，没有打印的仍然勾选着')
      printed(row, copies)
    }
  })
