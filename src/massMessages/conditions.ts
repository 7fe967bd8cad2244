/** What is chosen of one condition: one of the usual answers, or bounds of one's own. */
export interface Choice {
  quick: string
  from: string
  to: string
}
export const noChoice = (): Choice => ({ quick: '', from: '', to: '' })
