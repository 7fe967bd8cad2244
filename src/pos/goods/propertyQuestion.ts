import { shallowRef } from 'vue'
import type { PosProperty } from '../stock/properties'

/** The options that the cashier has to choose for a piece now. `PropertySheet` asks for them on the topmost page. */
export const propertyQuestion = shallowRef<{
  goods: string
  properties: PosProperty[]
  answer: (names?: string) => void
}>()

/** Asks for the options of a piece, such as hot or iced. Returns nothing if the cashier cancels. */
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
