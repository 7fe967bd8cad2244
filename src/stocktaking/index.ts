/**
 * Stocktaking: an order, what was counted for it on this device, and how that is combined with what others have
 * submitted. Every page that counts for an order writes through this module.
 */
export {
  byLines,
  byZones,
  isReviewed,
  isWhole,
  lineOf,
  newHeader,
  quantityOf,
  withoutDevice,
  zoneCode,
  type CountedLine,
  type Order,
  type OrderHeader,
} from './order'
export {
  chooseDate,
  mayTick,
  missingField,
  timesOfNow,
  withScope,
  type DateField,
  type DateRule,
  type OptionBox,
} from './headerRules'
export type { GoodsCheck, Sending, ZoneRow, Zones } from './interfaces'
export { isUnchanged } from './isUnchanged'
export { askHeader, orderPath } from './service'

// Counts of this device.
export { scanFlag, type ChangeCause } from './counts/kept'
export {
  deleteDetail,
  ensureZoneRecord,
  findUniqueInOtherZones,
  insertDetail,
  parsePropertyDtos,
  setSubmitFlag,
  stringifyPropertyDtos,
  submittedCodes,
  updateDetailQty,
  type ScanLine,
} from './counts/lines'
export { dropSubmitted, clearLineCounts, notePresentCount } from './counts/earlierCounts'
export { addLinesFromOffice, hasNewCounts, setBookedQuantities } from './counts/linesFromOffice'
export { LineWriter } from './counts/LineWriter'
export {
  changeOrderLines,
  hasLines,
  lineOfBarcode,
  linesAfter,
  linesOfSkus,
  pagesOfLines,
  setPrice,
  skusInZones,
  zoneTotals,
  type LineChange,
  type ZoneSum,
} from './counts/orderLines'
export {
  addGoods,
  countedRows,
  lineKey,
  refusalOf,
  takeBatches,
  withDifference,
  type Counted,
} from './counts/recording'
export { countedPlaces, type CountedPlace } from './counts/sentLines'
export { forgetCounts, forgetSubmission } from './counts/submissionCopy'
export { chooseZones, forgetZone, openZones } from './counts/zones'

// Counts that all devices have submitted.
export { earlierCount, type EarlierCount, type FreshStart } from './secondCount'
export { confirmLosses, describePiecesToClear, placesNotSent } from './submission/losses'
export { append, overwrite, type SubmitType } from './submission/submissionPages'
export { submittedIn, submittedLines, submittedPage, submittedQty } from './submission/submittedLines'
export { useSender } from './submission/useSender'
export { useSubmission, type Submission } from './submission/useSubmission'
export { thawZones } from './zones/thaw'
export { useZones } from './zones/useZones'
