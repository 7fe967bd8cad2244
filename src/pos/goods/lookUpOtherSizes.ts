import { whenIdle } from '@/platform'
import type { CartLine } from '../sale/sale'
import { getQuerySkuByProductCodeForRetail } from './otherSizes'

/** Looks up other sizes for a new line, once it is in the cart. The line doesn't need them. */
export function lookUpOtherSizes(line: CartLine) {
  // Lets the screen show the line first.
  whenIdle(() => getQuerySkuByProductCodeForRetail(line).catch(() => {}), 200)
}
