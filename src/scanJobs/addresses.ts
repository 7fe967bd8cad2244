/**
 * Where the lines of a source bill are read, and where counts go. What these calls say is agreed on, their addresses aren't: they
 * are named like their neighbours. Only the sandbox has answered them so far.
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
 * Codes are looked up with `SkuManagement/ScanCode`, which is assumed to take the user's organisation beside the bill's warehouse. Otherwise
 * each piece with a code of its own is refused, and `useJobCounting` has to name the bill's organisation.
 */
