import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods, type UniqueCode } from '../world/goods'
import { fillings } from '../world/machines'
import { stocks } from '../world/stocks'
import type { Move, Moved, MovedBy } from './moves'
import { areInBatches, hasStrictCodes } from './parameters'
import { openingStock } from './openingStock'

type Goods = Pick<Move, 'stockId' | 'skuId' | 'batchNo'>
const nameOf = ({ stockId, skuId, batchNo }: Goods) => [stockId, skuId, batchNo].join('/')

/** Goods that were counted at this time. */
interface Count {
  by: MovedBy
  time: number
  goods: Set<string>
  /** Moves from before the count that were booked after it. The count includes them already. */
  late: Move[]
}

/** The states of a unique code: not received yet, in a warehouse, gone, or on its way to another one. */
const inStock = 2
const gone = 3
const onTheWay = 4
export const isInStock = ({ inventoryStatus }: Pick<UniqueCode, 'inventoryStatus'>) => inventoryStatus === inStock
/** Whether a receipt will still book this piece. */
export const isExpected = ({ inventoryStatus }: Pick<UniqueCode, 'inventoryStatus'>) =>
  inventoryStatus === 1 || inventoryStatus === onTheWay

/** The stock of all warehouses. All bills move it. */
class Stock {
  /** Warehouse and SKU → batch → pieces. */
  private pieces = new Map<string, Map<string, number>>()
  /** All moves since the start. */
  readonly journal: Moved[] = []
  private counts: Count[] = []

  constructor(
    opening: Move[],
    /** New codes are added as pieces arrive. */
    private codes: UniqueCode[],
    private barcode: (skuId: number) => string,
    private stockName: (stockId: number) => string,
    private chain: Pick<World, 'keep'>,
  ) {
    for (const move of this.pooled(opening)) this.add(move)
  }

  /** In a chain without batches all pieces are stored together, even if older bills name batches. */
  private pooled = (moves: Move[]) =>
    areInBatches(this.chain) ? moves : moves.map((move) => ({ ...move, batchNo: '' }))

  private piece(code: string) {
    return this.codes.find(({ productUniqueCode }) => productUniqueCode === code)
  }

  /** The pieces of a SKU, or of one of its batches, now or at a time. `besides` is a bill whose moves don't count. */
  qty(
    stockId: number,
    skuId: number,
    { batchNo, at, besides }: { batchNo?: string; at?: number; besides?: string } = {},
  ) {
    if (!areInBatches(this.chain)) batchNo = undefined
    const batches = this.pieces.get(`${stockId}/${skuId}`)
    const qtyNow = batchNo === undefined ? sum([...(batches?.values() ?? [])]) : (batches?.get(batchNo) ?? 0)
    if (at === undefined) return qtyNow
    const excludedMoves = this.journal.filter(
      (move) =>
        (move.time > at || (!!besides && move.by.billCode === besides)) &&
        move.stockId === stockId &&
        move.skuId === skuId,
    )
    return (
      qtyNow -
      sum(excludedMoves.filter((move) => batchNo === undefined || move.batchNo === batchNo).map((move) => move.qty))
    )
  }

  /** The codes of the pieces that a warehouse had of a SKU at this time. */
  codesAt(stockId: number, skuId: number, at = Date.now()) {
    const piecesNow = this.codes.filter(
      (code) => code.skuId === skuId && code.stockId === stockId && code.inventoryStatus === inStock,
    )
    const heldCodes = new Set(piecesNow.map(({ productUniqueCode }) => productUniqueCode))
    const movesSince = this.journal.filter((move) => move.time > at && move.stockId === stockId && move.skuId === skuId)
    // Goes through the moves backwards, from the last to the first.
    for (const { codes, qty } of movesSince.sort((one, other) => one.time - other.time).reverse()) {
      for (const code of codes) heldCodes[qty > 0 ? 'delete' : 'add'](code)
    }
    return heldCodes
  }

  /** The pieces of each SKU in a warehouse. */
  qtyBySku(stockId: number) {
    const here = [...this.pieces].filter(([key]) => key.startsWith(`${stockId}/`))
    return new Map(here.map(([key, batches]) => [Number(key.split('/')[1]), sum([...batches.values()])]))
  }

  /** Every SKU that a warehouse holds. */
  skusIn(stockId: number) {
    return [...this.qtyBySku(stockId)].filter(([, qty]) => qty > 0).map(([skuId]) => skuId)
  }

  /** Notes that goods were counted. Moves from before the count that are booked later then change nothing. */
  count(goods: Goods[], { by, at = Date.now() }: { by: MovedBy; at?: number }) {
    this.counts.push({ by, time: Math.min(at, Date.now()), goods: new Set(goods.map(nameOf)), late: [] })
    this.counts.sort((one, other) => one.time - other.time)
  }

  /** Called when a count is reversed. The late moves that it included are then booked. */
  forgetCount(billCode: string) {
    const count = this.counts.find(({ by }) => by.billCode === billCode)
    if (!count) return
    this.counts = this.counts.filter((other) => other !== count)
    this.apply(count.late, { mayBeShort: true, by: count.by, at: count.time })
  }

  /** Books all moves or none. Goods that are short are refused, unless `mayBeShort`. `at` is when they moved, as the bill says. */
  apply(
    all: Move[],
    {
      mayBeShort = false,
      by = { billCode: '', kind: '' },
      at = Date.now(),
    }: { mayBeShort?: boolean; by?: MovedBy; at?: number } = {},
  ) {
    const time = Math.min(at, Date.now())
    const countAfter = (move: Move) => this.counts.find((count) => count.time > time && count.goods.has(nameOf(move)))
    all = this.pooled(all)
    const moves = all.filter((move) => !countAfter(move))
    const movesByGoods = new Map<string, Move>()
    for (const move of moves) {
      const key = nameOf(move)
      movesByGoods.set(key, { ...move, qty: (movesByGoods.get(key)?.qty ?? 0) + move.qty })
    }
    const short = [...movesByGoods.values()]
      .map((move) => ({ ...move, missing: -move.qty - this.qty(move.stockId, move.skuId, move) }))
      .filter((move) => move.qty < 0 && move.missing > 0)
    if (short.length && !mayBeShort)
      refuse(`当前库存不足: ${short.map((move) => `${this.barcode(move.skuId)} 缺${move.missing}件`).join('、')}`)

    // If quantities may be typed without codes, nobody knows for sure where each piece is.
    const isSure = hasStrictCodes(this.chain)
    for (const { codes, qty, stockId } of moves) {
      const missingCode =
        isSure &&
        qty < 0 &&
        codes.find((code) => this.piece(code)?.stockId !== stockId || this.piece(code)?.inventoryStatus !== inStock)
      if (missingCode) refuse(`唯一码 ${missingCode} 不在仓库中`)
    }
    const codesOf = (sign: number) => moves.filter((move) => move.qty * sign > 0).flatMap((move) => move.codes)
    const [leaving, arriving] = [new Set(codesOf(-1)), codesOf(1)]
    const duplicateCode = arriving.find(
      (code, index) =>
        isSure &&
        (arriving.indexOf(code) < index || (this.piece(code)?.inventoryStatus === inStock && !leaving.has(code))),
    )
    // Naming the warehouse tells the user where to ask.
    const stockName = duplicateCode && this.stockName(this.piece(duplicateCode)?.stockId ?? 0)
    if (duplicateCode) refuse(`唯一码 ${duplicateCode} 已在仓库中${stockName && `: ${stockName}`}`)
    for (const move of moves) {
      this.add(move)
      this.journal.push({ ...move, by, time })
    }
    for (const code of leaving) this.piece(code)!.inventoryStatus = by.kind === 'transferOutOfStock' ? onTheWay : gone
    for (const { skuId, stockId, qty, codes } of moves)
      for (const code of qty > 0 ? codes : []) {
        if (!this.piece(code)) this.codes.push({ skuId, productUniqueCode: code, stockId, inventoryStatus: inStock })
        Object.assign(this.piece(code)!, { inventoryStatus: inStock, stockId })
      }
    for (const move of all) {
      const count = countAfter(move)
      if (!count) continue
      count.late.push(move)
      this.journal.push({ ...move, by, time })
      this.journal.push({ ...move, qty: -move.qty, codes: [], by: count.by, time: count.time })
    }
  }

  private add({ stockId, skuId, batchNo, qty }: Move) {
    const key = `${stockId}/${skuId}`
    const batches = this.pieces.get(key) ?? new Map<string, number>()
    this.pieces.set(key, batches.set(batchNo, (batches.get(batchNo) ?? 0) + qty))
  }
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

/** The same moves in the other direction. */
export const reversed = (moves: Move[]) => moves.map((move) => ({ ...move, qty: -move.qty }))

const week = 7 * 86_400_000

export const stock = (world: Pick<World, 'keep' | 'shops'>) =>
  world.keep('stock', () => {
    const newStock = new Stock(
      openingStock(world),
      goods(world).uniqueCodes,
      (skuId) => catalogue(world).sku(skuId).barcode,
      (stockId) => stocks(world).find(({ id }) => id === stockId)?.stockName ?? '',
      world,
    )
    newStock.apply(fillings(world), { at: Date.now() - week })
    return newStock
  })
