import type { Text } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { PriceName, AddGoodsAnswer, SpecLine, AddedGoods } from '../questions/keys'

/** A SKU as the back end or the device knows it. */
export interface GoodsSku extends AddedGoods {
  specName?: string
  colorName?: string
  sizeName?: string
  isCombine?: boolean
  serviceProductEnabled?: boolean
}

/** One SKU on the grid. Its quantity is all that the bill shall have of it. */
export interface GridCell {
  sku: GoodsSku
  qty: number
  /** The pieces that the bill has of the SKU. */
  held: number
  /** The line that a change goes into; without it the pieces make a new one. */
  line?: SpecLine
  /** Why nothing can be entered here. */
  lock?: Text
  /** The prices of the goods, where the bill has them; they may have been typed. */
  prices?: Record<PriceName, number>
  isRepriced?: boolean
  /** The amount was typed, and not the price: it counts until the quantity changes. */
  hasTypedAmount?: boolean
  hidesPrices?: boolean
}

export interface GridRow {
  colour: string
  /** A cell for each size; empty where the colour doesn't come in it. */
  cells: (GridCell | undefined)[]
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => FLOAT_CALC.add(total, number), 0)
export const piecesIn = (cells: readonly (Pick<GridCell, 'qty'> | undefined)[]) =>
  sum(cells.map((cell) => cell?.qty ?? 0))

/** Splits a SKU's specifications into colour and size. Any other becomes part of the colour. */
export function specsOf({ spec1, spec2, spec3, colorName, sizeName, specName, specValueName }: GoodsSku): {
  colour: string
  size: string
} {
  const [colour = '', size = '', ...more] = spec1
    ? [spec1, spec2, spec3]
    : colorName
      ? [colorName, sizeName]
      : (specName || specValueName || '').split(/[,，/]/)
  return {
    colour: [colour, ...more]
      .map((part) => part?.trim())
      .filter(Boolean)
      .join(' '),
    size: size.trim(),
  }
}

/** Colours and sizes stand in the order in which they first come. */
export function makeGrid(cells: GridCell[]): { sizes: string[]; rows: GridRow[] } {
  const placed = cells.map((cell) => ({ cell, ...specsOf(cell.sku) }))
  const sizes = [...new Set(placed.map(({ size }) => size))]
  const rows: GridRow[] = []
  for (const { cell, colour, size } of placed) {
    const at = sizes.indexOf(size)
    // Two SKUs may be named alike.
    let row = rows.find((other) => other.colour === colour && !other.cells[at])
    if (!row) rows.push((row = { colour, cells: sizes.map(() => undefined) }))
    row.cells[at] = cell
  }
  return { sizes, rows }
}

/** The changes to the bill's lines that follow from the grid. */
export function changesOf(cells: GridCell[]): AddGoodsAnswer {
  const answer: AddGoodsAnswer = { add: [], modify: [], delete: [] }
  for (const { sku, qty, held, line, prices, isRepriced } of cells) {
    const { colour, size } = specsOf(sku)
    const row = { discount: 1, ...sku, spec1: sku.spec1 ?? colour, spec2: sku.spec2 ?? size, ...line, ...prices, qty }
    if (!line) {
      if (qty > 0) answer.add.push({ ...row, id: 0 })
    } else if (qty !== held || isRepriced) answer[qty ? 'modify' : 'delete'].push({ ...row, originQty: held })
  }
  return answer
}

export const gather = (answers: AddGoodsAnswer[]): AddGoodsAnswer => ({
  add: answers.flatMap((answer) => answer.add),
  modify: answers.flatMap((answer) => answer.modify),
  delete: answers.flatMap((answer) => answer.delete),
})

/** How many pieces more the bill will have. */
export const netChange = ({ add, modify, delete: gone }: AddGoodsAnswer) =>
  sum([
    ...add.map((row) => row.qty),
    ...modify.map((row) => FLOAT_CALC.subtract(row.qty, row.originQty ?? 0)),
    ...gone.map((row) => -(row.originQty ?? 0)),
  ])
