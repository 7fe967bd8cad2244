/**
 * What reports are made of: a question, its answers, and how they are shown. How to add one stands in the README beside
 * this file; `pages/BIreport/timeSlots` shows all of it in use.
 */
export { askReport, type Lock } from './ask'
export { utcBounds } from './bounds'
export { default as ChartCard } from './ChartCard.vue'
export { axisText, chartOf, ringOf, type ChartSeries, type Slice } from './charts'
export { completion } from './completion'
export { default as FigureCard, type Figure } from './FigureCard.vue'
export { askedColumns, chosenColumns, type ColumnChoices } from './columnChoices'
export { default as ReportTable } from './ReportTable.vue'
export { useAnswer, useRows } from './useAnswer'
export { useColumns, type ColumnSet, type ReportColumn } from './useColumns'
export { useOrganisation, type Organisation } from './useOrganisation'
export { useQuestion, type Question } from './useQuestion'
