import { shallowRef } from 'vue'
import type { PosProperty } from '../stock/properties'

/** What the cashier has to say about a piece now: `PropertySheet` asks, on whichever page lies on top. */
export const propertyQuestion = shallowRef<{
  goods: string
  properties: PosProperty[]
  answer: (names?: string) => void
}>()

/** Asks for the options of a piece, such as hot or iced. Nothing when the piece is given up. */
export function chooseProperties(goods: string, properties: PosProperty[]) {
  propertyQuestion.value?.answer()
  return new Promise<string | undefined>((resolve) => {
    const answer = (names?: string) => {
      propertyQuestion.value = undefined
      resolve(names)
    }
    propertyQuestion.value = { goods, properties, answer }
  })
}
