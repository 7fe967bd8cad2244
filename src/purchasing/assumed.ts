/** What no contract says yet. The sandbox does it as it is written here; with a real back end it has to be agreed on. */
export const assumed = {
  /**
   * The numbers by which `PublicManagement/billDateQuery` knows purchase bills when it is asked for their pieces. With others RFID
   * brings nothing into them.
   */
  pieceTypes: { stockIn: 2, stockOut: 6 },
} as const
