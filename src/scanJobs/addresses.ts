/**
 * Where the lines of a source bill are read, and where counts go. What these calls say is agreed on, their addresses aren't: they
 * are named like their neighbours. Only the sandbox has answered them so far: whoever connects a chain enters its names here.
 */
export const scanCalls = {
  linesOf: (service: string) => `${service}/QueryScanDtl`,
  submitTo: (service: string) => `${service}/CreateByScan`,
  /** A shipment leaves, waits for its review, or has passed that. */
  ship: 'SaleDn2/CreateAppInvDo',
  pick: 'SaleDn2/CreateAppPick',
  review: 'SaleDn2/CreateAppInvDoReview',
  /** Who has a shipment in hand, and that somebody takes it. Without them none can be scanned. */
  holder: 'SaleDn2/GetOccupancy',
  claim: 'SaleDn2/Occupy',
}

/*
 * More that isn't agreed on:
 * - The socket that tells the end of an arrival is `hubs/bills` of the inventory service (`hub.ts`). Else nothing can be submitted
 *   for an arrival.
 * - `SaleDn2/GetDnAppList` with `pickId` lists the shipments that are to be picked, as it lists those to be reviewed.
 *
 * Codes are looked up with `SkuManagement/ScanCode`, which is assumed to take the user's organisation beside the bill's warehouse. Otherwise
 * each piece with a code of its own is refused, and `useJobCounting` has to name the bill's organisation.
 */
