/**
 * The codes of the pieces in a box, for goods that have them. That these go out with a sealed box and come back with its lines is
 * assumed: otherwise a piece may be packed twice.
 */
export interface PackedCodes {
  productUniqueCodes?: string[]
}
