/**
 * Cards, lines and charts for the pages of guides. `RowCard` with `RowLine`s is the card of a list, `AnswerCard` the first card of
 * a record.
 */
export { default as AnswerCard } from './AnswerCard.vue'
export { default as ChoiceLine } from './ChoiceLine.vue'
export { default as GuiderCards } from './GuiderCards.vue'
export { default as OwnFigures } from './OwnFigures.vue'
export { default as RowCard } from './RowCard.vue'
export { default as RowLine } from './RowLine.vue'
export { default as SectionHead } from './SectionHead.vue'
export { courseChart, incomeAxis, risingAxis } from './charts'
