import { whenIdle } from '@/platform'
import type { CartLine } from '../sale/sale'
import { getQuerySkuByProductCodeForRetail } from './otherSizes'

/** Looks up other sizes for a new line, once it is in the cart. The line is as good without them. */
export function afterEntry(line: CartLine) {
  // The line is on the screen before that.
  whenIdle(() => getQuerySkuByProductCodeForRetail(line).catch(() => {}), 200)
}
