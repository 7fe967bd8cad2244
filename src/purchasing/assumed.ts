/*
 * What the pages rely on, and what there is to do where a back end differs:
 * - A line save reckons discounts by quantity anew, right after its number was typed. Else 100 pieces have the discount of 10:
 *   then `handleSave` has to wait for the preview, which `useSums` asks for.
 * - `ContactSupplierManagement/GetContactDetail` gives an address with `phone` and `logisticsId`, as it does for customers. Other
 *   outbound bills read `moblie` and `logisticsCompanyId` of the same rows. Else phone and carrier stay empty: then one function
 *   beside `receivingInfo` of `@/bills/header` has to read either, for all.
 */

/** Behaviour that isn't agreed on with the back end yet. The sandbox does as it is written here. */
export const assumed = {
  /**
   * The numbers by which `PublicManagement/billDateQuery` knows purchase bills when it is asked for their pieces. With others RFID
   * brings nothing into them.
   */
  pieceTypes: { stockIn: 2, stockOut: 6 },
} as const
