import { whenIdle } from '@/platform'
import { noteGifts } from './gifts'
import type { CartLine } from '../sale/sale'
import { getQuerySkuByProductCodeForRetail } from './otherSizes'

/** What a new line learns behind the scan: other sizes in stock, and its gifts. Without it the line is as good. */
export function afterEntry(line: CartLine) {
  // The line is on the screen before that.
  whenIdle(() => getQuerySkuByProductCodeForRetail(line).catch(() => {}), 200)
  noteGifts(line).catch(() => {})
}
