/** Pieces by SKU, or by barcode. */
export type Pieces = Record<string | number, number>

/**
 * What one user saved is only changed by somebody who has seen it. Somebody who hasn't seen how many pieces there are may
 * only add to them.
 */
export function overwritten(before: Pieces, after: Pieces, { seen, added }: { seen: Pieces; added: Pieces }): string[] {
  return Object.keys({ ...before, ...after })
    .map((goods) => ({ goods, was: before[goods] ?? 0, is: after[goods] ?? 0 }))
    .filter(
      ({ goods, was, is }) => is !== was && (seen[goods] ?? 0) !== was && (is < was || is > was + (added[goods] ?? 0)),
    )
    .map(({ goods, was, is }) => `${goods}: somebody who saw ${seen[goods] ?? 0} made ${is} of ${was}`)
}

/** What is saved is what the screen shows. */
export const pieceDifferences = (shown: Pieces, saved: Pieces): string[] =>
  Object.keys({ ...shown, ...saved })
    .filter((goods) => (shown[goods] ?? 0) !== (saved[goods] ?? 0))
    .map((goods) => `${goods}: ${shown[goods] ?? 0} on the screen, ${saved[goods] ?? 0} in the books`)
