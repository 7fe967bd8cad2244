import type { Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import type { Owned } from './own'
import type { Move } from './stock'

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
  /** Changes with every save: whoever saves what he read before that is refused. */
  concurrencyStamp: number
  lines: Line[]
  /** What each side did to the stock, by its status field, to be given back when it is reversed. */
  moved: Record<string, Move[]>
  /** And when. */
  movedAt?: Record<string, string>
}

/** How the lines of a kind are written. A transfer's lines are written from two sides, each in its own fields. */
export interface LineRules {
  /** The field that counts the pieces. */
  qty: string
  batch: string
  codes: string
  /** What else a user writes into a line, with what it is without him. */
  fields: Fields
  /** New pieces of a SKU and batch that the bill has already join its line. Without it each is a line, and a piece, of its own. */
  joins?: (line: Line, row: Fields) => boolean
  /** A new row may be about pieces of several lines. */
  parts?: (bill: Bill, row: Fields) => Fields[]
  /** A line that somebody else needs is emptied in place of deleted. */
  isNeeded?: (line: Line) => boolean
  /** Names what keeps a unique code from this bill. */
  codeFault?: (bill: Bill, code: string) => string | undefined
}

/** How others know a kind of bill. Each service has numbers of its own. */
export interface Names {
  /** Under which the world keeps the bills. */
  file: string
  /** What their numbers begin with. */
  prefix: string
  /** Names the rights: "transferOutOfStock". */
  pageKey: string
  /** What it is called in messages, statements and the accounts of stock. */
  name?: string
  /** Under which the checks of goods know it. */
  billType?: number
  /** Under which its goods get labels. */
  labelType?: number
  /** Under which it stands in the statements of what came and went. */
  statementType?: number
  /** Makes it a to-do: for its reviewers, or also for the warehouse in this field, until it is in effect. */
  waitsFor?: 'reviewers' | 'outStockId' | 'inStockId'
}

/** What tells one kind of bill, or one side of it, from another. */
export interface BillKind extends Names {
  /** The field of the review status. */
  status: string
  /** What the user writes into the header, with what it is without him. */
  header: Fields
  lines: LineRules
  /** Whose a bill is. For all others it isn't there, whatever they ask with it. */
  whose: (bill: Bill, world: World) => Owned
  /** Who changes it, where others may only see it. */
  writer?: (bill: Bill, world: World) => Owned
  /** The request's names for created, changed and deleted lines, and for added and removed unique codes. */
  lists: { create: string; update: string; remove: string; addCodes?: string; removeCodes?: string }
  /** Refuses what may not be saved. */
  check?: (bill: Bill, world: World) => void
  /** Writes what isn't for this user to say over his changes. `before` are the lines as they were. */
  settle?: (bill: Bill, by: { user: Account; world: World }, before: Line[]) => void
  /** The same for the lines, once the changes are in them. */
  checkLines?: (bill: Bill, world: World) => void
  /** Some are about money alone, and go without lines. */
  mayBeEmpty?: (bill: Bill) => boolean
  /** Refuses what may not be sent or audited. */
  isReady?: (bill: Bill, world: World) => void
  /** Needs a second yes after the first. */
  needsTwo?: (bill: Bill, world: World) => boolean
  /** What it is made from. */
  source?: () => BillKind
  /** What it does to the stock when it takes effect. Without it, nothing. */
  moves?: (bill: Bill, world: World) => Move[]
  /** When they moved, if not as it takes effect. */
  movesAt?: (bill: Bill) => number | undefined
  /** Whether it may take more than there is. */
  mayBeShort?: (world: World) => boolean
  /** Refuses a way back that others stand in. */
  mayReturn?: (bill: Bill, world: World) => void
  /** What else changes with a new status. */
  after?: (bill: Bill, world: World) => void
  /** What is there when the sandbox starts. */
  demo?: (world: World) => Bill[]
}

export const statusNames = ['未送审', '已送审', '已审核', '已退审', '已生效', '已作废', '已终止']
