/** What every list and report stands on. */
export { default as PeriodTabs } from './PeriodTabs.vue'
export { daysOf, monthOf, periodText, spanText, wholeDays, type ChosenDays, type Period, type Span } from './periods'
