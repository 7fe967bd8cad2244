import type { Dialect } from '../paper/block'
import { listPaper } from '../paper/list'
import { salePaper } from '../paper/sale'
import { isDesigned, type PrintTemplate, type PrintValues } from '../paper/template'
import { printerTypes, receiptPrinters } from '../printerTypes'
import { enqueuePrint } from '../queue/printQueue'
import type { Paper } from '../queue/task'
import { fillEmptyFields } from './fillEmptyFields'

/** How the texts differ from printer to printer. */
const plugIn = { conditionsLabel: '查询条件：' }
const dialects: Record<number, Dialect> = {
  [printerTypes.bluetooth]: { unit: '元', noPictures: true },
  [printerTypes.handheld]: { unit: '元', colon: ':' },
  [printerTypes.allInOne]: { ...plugIn, alwaysPrintsConditions: true },
  [printerTypes.usb]: { alwaysPrintsConditions: true },
  ...Object.fromEntries(receiptPrinters.map((type) => [type, plugIn])),
}

export interface Receipt {
  kind: 'sale' | 'list'
  values: PrintValues
  template: PrintTemplate | null | undefined
  /** The design for the print service on a PC. */
  pcTemplate: string | null | undefined
  printerType: number
  ip: string
  copies: number
  isOfTill?: boolean
}

function paperOf({ kind, values, template, pcTemplate, printerType }: Receipt): Paper {
  if (printerType === printerTypes.service)
    return { kind: 'page', template: pcTemplate!, values, receipt: kind === 'list' ? 'list' : 'order' }
  const printedValues = printerType === printerTypes.handheld ? fillEmptyFields(values, kind) : values
  if (!isDesigned(template)) return { kind, blocks: [], plain: printedValues }
  return {
    kind,
    size: template!.templateSize,
    blocks: (kind === 'list' ? listPaper : salePaper)(template!, printedValues, dialects[printerType]),
  }
}

/** Queues a receipt before all papers that nobody is waiting for. */
export function queueReceipt(receipt: Receipt) {
  const { printerType, ip, copies, values, isOfTill } = receipt
  if (copies > 0)
    enqueuePrint({
      paper: paperOf(receipt),
      billCode: String(values.billCode ?? ''),
      copies,
      printerType,
      ip,
      priority: true,
      isOfTill,
    })
}
