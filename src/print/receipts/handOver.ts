import type { Dialect } from '../paper/block'
import { listPaper } from '../paper/list'
import { salePaper } from '../paper/sale'
import { itemsOf, type PrintTemplate, type PrintValues } from '../paper/template'
import { printServiceType } from '../printerTypes'
import { enqueuePrint } from '../queue/printQueue'
import type { Paper } from '../queue/task'
import { withDefaults } from './withDefaults'

/** The printers' own ways to say the same. */
const plugIn = { asked: '查询条件：' }
const dialects: Record<number, Dialect> = {
  2: { unit: '元' },
  3: { unit: '元', colon: ':' },
  5: { ...plugIn, alwaysAsked: true },
  6: { alwaysAsked: true },
  7: plugIn,
  8: plugIn,
  9: plugIn,
  10: plugIn,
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
}

function paperOf({ kind, values, template, pcTemplate, printerType }: Receipt): Paper {
  if (printerType === printServiceType)
    return { kind: 'page', template: pcTemplate!, values, receipt: kind === 'list' ? 'list' : 'order' }
  const shown = printerType === 3 ? withDefaults(values, kind) : values
  if (!itemsOf(template!).length) return { kind, blocks: [], plain: shown }
  return {
    kind,
    size: template!.templateSize,
    blocks: (kind === 'list' ? listPaper : salePaper)(template!, shown, dialects[printerType]),
  }
}

/** Gives a receipt to its printer, before all that nobody waits for. */
export function handOver(receipt: Receipt) {
  const { printerType, ip, copies, values } = receipt
  if (copies > 0)
    enqueuePrint({
      paper: paperOf(receipt),
      billCode: String(values.billCode ?? ''),
      copies,
      printerType,
      ip,
      priority: true,
    })
}
