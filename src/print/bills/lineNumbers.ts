import { SET_DECIMAL_PLACES } from '@/common'

/** How the chain writes numbers, by the codes of its parameters: quantities, prices, amounts, and the way of rounding. */
export interface NumberRules {
  Sys0001?: string
  Sys0003?: string
  Sys0005?: string
  Sys0009?: string
}

/** A parameter without a value stands as '': numbers are then written as they are, and none is rounded up. */
export function numberTexts(rules: NumberRules) {
  const written = (places?: string) => (value: unknown) =>
    SET_DECIMAL_PLACES(value as number, places || undefined, rules.Sys0009 || undefined)
  return { qty: written(rules.Sys0001), price: written(rules.Sys0003), amount: written(rules.Sys0005) }
}
