import type { Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import type { Owned } from './ownerFields'
import type { Move } from './moves'

/** A unique code on a line. */
export interface Code {
  id: number
  productUniqueCode: string
}

/** One SKU, or one SKU in one batch. */
export interface Line extends Fields {
  id: number
  skuId: number
  batchNo: string
}

export interface Bill extends Fields {
  id: number
  billCode: string
  ouId: number
  createrId: number
  createdBy: string
  createdTime: string
  /** Changes with every save, so that a change of an older copy can be refused. */
  concurrencyStamp: number
  lines: Line[]
  /** How each side of the bill has moved the stock, by its status field. Reversing the bill reverses these moves. */
  moved: Record<string, Move[]>
  /** When each side moved the stock. */
  movedAt?: Record<string, string>
}

/** How the lines of a kind are written. The two sides of a transfer write the same lines, each its own fields. */
export interface LineRules {
  /** The field that counts the pieces. */
  qty: string
  batch: string
  codes: string
  /** Whether fractions such as half a metre can be sold, if the chain's quantities have decimals. */
  isMeasured?: boolean
  /** The other fields that users write into a line, with their values on a new line. */
  fields: Fields
  /** Whether a new line sends its amount as its price, too, so that the two can't be compared. */
  sendsAmountAsPrice?: boolean
  /** Whether new pieces of the same SKU are added to this line. If missing, each scan makes a line of one piece. */
  joins?: (line: Line, row: Fields) => boolean
  /** Splits a new row whose pieces belong to several lines. */
  parts?: (bill: Bill, row: Fields) => Fields[]
  /** Whether the other side still needs this line. If so, the line is emptied instead of deleted. */
  isNeeded?: (line: Line) => boolean
  /** Why a unique code may not be on this bill. */
  codeFault?: (bill: Bill, code: string) => string | undefined
}

/** The names and numbers of a kind of bill. Each service has its own. */
export interface Names {
  /** The name under which the bills are kept. */
  file: string
  /** The letters before the bill's number. */
  prefix: string
  /** Names the rights: "transferOutOfStock". */
  pageKey: string
  /** The kind's title in messages, statements and stock reports. */
  name?: string
  /** The kind's number in the checks of goods. */
  billType?: number
  /** The kind's number for printing labels. */
  labelType?: number
  /** The kind's number in the statements of received and issued goods. */
  statementType?: number
  /** The field of the warehouse whose staff, like reviewers, have the bill among their to-dos until it takes effect. */
  waitsFor?: 'outStockId' | 'inStockId'
}

/** A kind of bill, or one side of it: everything in which it differs from others. */
export interface BillKind extends Names {
  /** The field of the review status. */
  status: string
  /** What the user writes into the header, with its values on a new bill. */
  header: Fields
  lines: LineRules
  /** Who owns a bill. For other users the bill doesn't exist, whatever they request. */
  whose: (bill: Bill, world: World) => Owned
  /** Who may change a bill, if its other owners may only see it. */
  writer?: (bill: Bill, world: World) => Owned
  /** The request's names for created, changed and deleted lines, and for added and removed unique codes. */
  lists: { create: string; update: string; remove: string; addCodes?: string; removeCodes?: string }
  /** Refuses bills that may not be saved. */
  check?: (bill: Bill, world: World) => void
  /** Overwrites fields that this user may not set. `before` are the lines as they were. */
  settle?: (bill: Bill, by: { user: Account; world: World }, before: Line[]) => void
  /** Refuses lines that may not be saved. The bill already contains the changes. */
  checkLines?: (bill: Bill, world: World) => void
  /** Whether a bill may be sent without lines, for instance because it is only about money. */
  mayBeEmpty?: (bill: Bill) => boolean
  /** Refuses bills that may not be sent or audited. */
  isReady?: (bill: Bill, world: World) => void
  /** Whether a second user must also pass the bill. */
  needsTwo?: (bill: Bill, world: World) => boolean
  /** The kind of bill that this kind is made from. */
  source?: () => BillKind
  /** The stock moves of a bill that takes effect. */
  moves?: (bill: Bill, world: World) => Move[]
  /** When the goods moved, if that isn't when the bill takes effect. */
  movesAt?: (bill: Bill) => number | undefined
  /** Refuses to reverse a bill, for instance once another bill was made from it. */
  mayReturn?: (bill: Bill, world: World) => void
  /** Changes other data after a bill's status has changed. */
  afterStatusChange?: (bill: Bill, world: World) => void
  /** The bills that exist when the sandbox starts. */
  demo?: (world: World) => Bill[]
}

export const statusNames = ['未送审', '已送审', '已审核', '已退审', '已生效', '已作废', '已终止']
