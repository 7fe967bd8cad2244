/**
 * The addresses for reading the lines of a source bill, and for submitting counts. The content of these calls is agreed
 * on, their addresses aren't: they are named like similar calls, and only the sandbox has answered them so far. To
 * connect a chain, enter its names here.
 */
export const scanCalls = {
  linesOf: (service: string) => `${service}/QueryScanDtl`,
  submitTo: (service: string) => `${service}/CreateByScan`,
  /** For shipments that leave at once, that wait for their review, and that have passed it. */
  ship: 'SaleDn2/CreateAppInvDo',
  pick: 'SaleDn2/CreateAppPick',
  review: 'SaleDn2/CreateAppInvDoReview',
  /** Returns who is working on a shipment, and claims it for a user. Without these calls none can be scanned. */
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
