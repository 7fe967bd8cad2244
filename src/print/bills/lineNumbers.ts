import { SET_DECIMAL_PLACES } from '@/common'

/** How the chain writes numbers, by the codes of its parameters; Sys0009 is the way of rounding. */
export interface NumberRules {
  Sys0001?: string
  Sys0002?: string
  Sys0003?: string
  Sys0004?: string
  Sys0005?: string
  Sys0006?: string
  Sys0009?: string
}

export function numberTexts(rules: NumberRules) {
  const formatWith = (places?: string) => (value: unknown) => SET_DECIMAL_PLACES(value as number, places, rules.Sys0009)
  return {
    qty: formatWith(rules.Sys0001),
    discount: formatWith(rules.Sys0002),
    price: formatWith(rules.Sys0003),
    payPrice: formatWith(rules.Sys0004),
    amount: formatWith(rules.Sys0005),
    payAmount: formatWith(rules.Sys0006),
  }
}
