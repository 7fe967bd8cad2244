/**
 * The periods for which guides see their results: `untilToday` for sales, `earningsPeriod` for commissions, `customDays` for days
 * that the guide has chosen.
 */
export { boundsOf, customDays, customQuery, orderPeriods, rangeText, type ChosenRange } from './customDays'
export { earningsPeriod, untilToday } from './periods'
