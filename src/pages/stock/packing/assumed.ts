/**
 * The codes of the single pieces in a box, for goods that have such codes. It is assumed that the service accepts them with a
 * sealed box, and returns them with its lines. Otherwise a piece may be packed twice.
 */
export interface PackedCodes {
  productUniqueCodes?: string[]
}
