import { shallowRef } from 'vue'
import type { Activity } from '../cart/activity'

interface Question {
  activities: Activity[]
  /** The one that a line has already; it may be taken off. */
  current?: Activity
  /** The line has a price that somebody has typed: "none" gives it back its own. */
  isTyped?: boolean
  answer: (choice?: Activity | 'none') => void
}

/** The question that the cashier has to answer now: `PromotionSheet` shows it, on whichever page lies on top. */
export const promotionQuestion = shallowRef<Question>()

function ask(question: Omit<Question, 'answer'>) {
  promotionQuestion.value?.answer()
  return new Promise<Activity | 'none' | undefined>((resolve) => {
    const answer = (choice?: Activity | 'none') => {
      promotionQuestion.value = undefined
      resolve(choice)
    }
    promotionQuestion.value = { ...question, answer }
  })
}

/** Has the cashier choose the promotion of goods on their way into the cart. Nothing when the goods are given up. */
export const choosePromotion = (activities: Activity[]) => ask({ activities }) as Promise<Activity | undefined>

/** Has the cashier choose the promotion of a line: "none" takes it off, nothing leaves it as it is. */
export const changePromotion = (
  activities: Activity[],
  { current = {} as Activity, isTyped }: Pick<Question, 'current' | 'isTyped'>,
) => ask({ activities, current, isTyped })
