import { shallowRef } from 'vue'
import type { Activity } from '../cart/activity'

interface Question {
  activities: Activity[]
  /** The line's current promotion, which can be removed. */
  current?: Activity
  /** The line has a typed price. "none" restores its usual price. */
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

/** Asks the cashier to choose the promotion of goods that are being added. Returns nothing if the cashier cancels. */
export const choosePromotion = (activities: Activity[]) => ask({ activities }) as Promise<Activity | undefined>

/** Asks the cashier to choose the promotion of a line: "none" removes it, nothing leaves it as it is. */
export const changePromotion = (
  activities: Activity[],
  { current = {} as Activity, isTyped }: Pick<Question, 'current' | 'isTyped'>,
) => ask({ activities, current, isTyped })
