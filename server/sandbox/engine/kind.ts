import type { Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import type { Owned } from './owned'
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
  /** Changes with every save: a change of an older copy is refused. */
  concurrencyStamp: number
  lines: Line[]
  /** How each side has moved the stock, by its status field. Reversing the bill moves it back. */
  moved: Record<string, Move[]>
  /** When each side did so. */
  movedAt?: Record<string, string>
}

/** How the lines of a kind are written. The two sides of a transfer write the same lines, each its own fields. */
export interface LineRules {
  /** The field that counts the pieces. */
  qty: string
  batch: string
  codes: string
  /** Half metres are sold, too, where the chain's quantities have decimals. */
  isMeasured?: boolean
  /** What else a user writes into a line, with its values on a new one. */
  fields: Fields
  /** Whether new pieces of the same SKU are added to this line. Without it each scan makes a line of one piece. */
  joins?: (line: Line, row: Fields) => boolean
  /** Splits a new row whose pieces belong to several lines. */
  parts?: (bill: Bill, row: Fields) => Fields[]
  /** Whether the other side needs a line: then it is emptied instead of deleted. */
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
  /** Its title in messages, statements and stock reports. */
  name?: string
  /** Its number in the checks of goods. */
  billType?: number
  /** Its number for printing labels. */
  labelType?: number
  /** Its number in the statements of what came and went. */
  statementType?: number
  /** Who finds it among the to-dos until it takes effect, beside its reviewers: the people of the warehouse in this field. */
  waitsFor?: 'outStockId' | 'inStockId'
}

/** A kind of bill, or one side of it: everything in which it differs from others. */
export interface BillKind extends Names {
  /** The field of the review status. */
  status: string
  /** What the user writes into the header, with its values on a new bill. */
  header: Fields
  lines: LineRules
  /** Who owns a bill. For all others it doesn't exist, whatever they ask. */
  whose: (bill: Bill, world: World) => Owned
  /** Who may change it, where its other owners may only see it. */
  writer?: (bill: Bill, world: World) => Owned
  /** The request's names for created, changed and deleted lines, and for added and removed unique codes. */
  lists: { create: string; update: string; remove: string; addCodes?: string; removeCodes?: string }
  /** Refuses what may not be saved. */
  check?: (bill: Bill, world: World) => void
  /** Overwrites fields that this user may not set. `before` are the lines as they were. */
  settle?: (bill: Bill, by: { user: Account; world: World }, before: Line[]) => void
  /** Refuses lines that may not be saved; the changes are in them already. */
  checkLines?: (bill: Bill, world: World) => void
  /** Whether it may be sent without lines, for instance where it is about money alone. */
  mayBeEmpty?: (bill: Bill) => boolean
  /** Refuses what may not be sent or audited. */
  isReady?: (bill: Bill, world: World) => void
  /** A second user must pass it too. */
  needsTwo?: (bill: Bill, world: World) => boolean
  /** What it is made from. */
  source?: () => BillKind
  /** How it moves the stock when it takes effect. */
  moves?: (bill: Bill, world: World) => Move[]
  /** When the goods moved, if not when it takes effect. */
  movesAt?: (bill: Bill) => number | undefined
  /** Refuses to take a bill back, for instance once another was made from it. */
  mayReturn?: (bill: Bill, world: World) => void
  /** What else changes with a new status. */
  after?: (bill: Bill, world: World) => void
  /** The bills that exist when the sandbox starts. */
  demo?: (world: World) => Bill[]
}

export const statusNames = ['未送审', '已送审', '已审核', '已退审', '已生效', '已作废', '已终止']
