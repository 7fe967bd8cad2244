/** Behaviour that isn't agreed on with the back end yet. The sandbox does as it is written here. */
export const assumed = {
  /**
   * The numbers by which `PublicManagement/billDateQuery` knows purchase bills when it is asked for their pieces. With others RFID
   * brings nothing into them.
   */
  pieceTypes: { stockIn: 2, stockOut: 6 },
} as const
