import type { Block } from '../paper/block'
import type { ListPiece, SalePiece } from '../paper/pieces'
import type { ReceiptPaper } from '../queue/task'

type Draw<Pen> = (block: Block, pen: Pen) => void

/**
 * How one kind of printer draws each piece of a sales receipt, and of a list. Pieces without an entry aren't printed.
 */
export interface Drawings<Pen> {
  sale: Partial<Record<SalePiece, Draw<Pen>>>
  list: Partial<Record<ListPiece, Draw<Pen>>>
}

export function drawPieces<Pen>(
  { kind, blocks }: Pick<ReceiptPaper, 'kind' | 'blocks'>,
  drawings: Drawings<Pen>,
  pen: Pen,
) {
  const draw: Partial<Record<string, Draw<Pen>>> = drawings[kind]
  for (const block of blocks) draw[block.piece]?.(block, pen)
}
