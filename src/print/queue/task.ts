import type { Block } from '../paper/block'
import type { KitchenLine } from '../paper/kitchen'
import type { LabelText } from '../paper/labels'
import type { PrintValues } from '../paper/template'
import type { ReceiptKind } from '../receipts/stretch'
import type { PrintRecord } from '../template/columns'

export interface ReceiptPaper {
  kind: 'sale' | 'list'
  size?: string
  blocks: Block[]
  /** The sold order, if the shop has designed no receipt. In that case the driver prints its own plain receipt. */
  plain?: PrintValues
}

/** The content of a paper, independent of the printer. */
export type Paper =
  | ReceiptPaper
  | { kind: 'kitchen'; lines: KitchenLine[] }
  | { kind: 'label'; size?: string; labels: LabelText[][] }
  | { kind: 'page'; template: string; values: PrintRecord; receipt: ReceiptKind }

export interface PrintTask {
  id: number
  billCode: string
  paper: Paper
  copies: number
  printerType: number
  /** The address of a printer in the network, or of a PC. */
  ip: string
  /** The paper is printed before the others, because a customer waits for it or a user prints it again. */
  priority: boolean
  /** The paper is for the till's own printer, which the user's settings name. */
  isOfTill?: boolean
  timestamp: number
  failedTime?: number
  error?: string
}

export type NewTask = Omit<PrintTask, 'id' | 'timestamp' | 'failedTime' | 'error'>
export type Driver = (task: PrintTask) => Promise<void>
