import type { PrintTemplate, TemplateItem } from './template'

/**
 * A shop makes up its papers from these pieces. Its templates number them, each kind of paper in its own way; everywhere
 * else they go by their names.
 */
export const salePieces = {
  1: 'title',
  2: 'headerFields',
  3: 'middleFields',
  4: 'emphasisedFields',
  5: 'lastFields',
  6: 'goods',
  7: 'totals',
  8: 'payments',
  9: 'footer',
  10: 'pictures',
  11: 'logo',
  12: 'subtitle',
  13: 'receiptLink',
} as const
/** The pieces of a list of takings. */
export const listPieces = {
  1: 'title',
  2: 'conditions',
  3: 'goods',
  4: 'payments',
  5: 'coupons',
  6: 'giftCards',
  7: 'total',
} as const
export const kitchenPieces = {
  1: 'heading',
  2: 'subheading',
  3: 'facts',
  4: 'goods',
} as const
export const labelPieces = {
  1: 'greeting',
  2: 'ticketNumber',
  3: 'count',
  4: 'productName',
  5: 'property',
  6: 'printTime',
  7: 'note',
  8: 'table',
} as const

type NameIn<Names> = Names[keyof Names]
export type SalePiece = NameIn<typeof salePieces>
export type ListPiece = NameIn<typeof listPieces>
export type KitchenPiece = NameIn<typeof kitchenPieces>
export type LabelPiece = NameIn<typeof labelPieces>

export type Piece<Name extends string> = TemplateItem & { piece: Name }

/** The pieces of a template, in its own order. Unknown ones aren't printed. */
export const piecesOf = <Name extends string>(template: PrintTemplate, names: Record<number, Name>): Piece<Name>[] =>
  (template.basShiftPrintTemplateDtlDto ?? [])
    .filter(({ printItemId }) => printItemId in names)
    .map((item) => ({ ...item, piece: names[item.printItemId] }))
