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
  /** The sold order, where the shop has designed no receipt: the printer then has its own. */
  plain?: PrintValues
}

/** The content of a paper, free of any printer. */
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
  /** The paper goes before the others: a customer waits for it, or somebody has asked for it once more. */
  priority: boolean
  /** Its printer is the till's own, as the user's settings name it. */
  isOfTill?: boolean
  timestamp: number
  failedTime?: number
  error?: string
}

export type NewTask = Omit<PrintTask, 'id' | 'timestamp' | 'failedTime' | 'error'>
export type Driver = (task: PrintTask) => Promise<void>
