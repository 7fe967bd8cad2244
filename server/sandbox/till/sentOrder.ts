import type { Fields } from '../service'

/** What only the app means by a line of its cart: a back end doesn't know these fields, and doesn't keep them. */
const ofCart = ['lineId', 'typedPrice', 'heldPrice', 'agreedQty', 'takesOver', 'giftsPerUnit']

/** The order of a request, as it is kept. */
export const sentOrder = ({ sdPosOrderInputDto }: Fields): Fields =>
  JSON.parse(JSON.stringify(sdPosOrderInputDto ?? {}), (name, value) => (ofCart.includes(name) ? undefined : value))
