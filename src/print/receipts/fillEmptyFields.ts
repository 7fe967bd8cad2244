import { rowsOf } from '../paper/block'
import type { PrintValues } from '../paper/template'

const isNumeric = /id|qty|amount|number|price|discount|integral/i
/** Fields that get no default, since a missing picture must not be printed as a blank one. */
const pictures = ['smallTicketNoEcode', 'weixinSmallRoutineLink']

const filled = (record: PrintValues): PrintValues =>
  Object.fromEntries(
    Object.entries(record).map(([name, value]) => [
      name,
      value || pictures.includes(name) ? value : isNumeric.test(name) ? '0' : ' ',
    ]),
  )

/** The handhelds' printers need a text in every field. */
export function fillEmptyFields(values: PrintValues, kind: 'sale' | 'list'): PrintValues {
  const lists = kind === 'list' ? ['dtls', 'pays', 'coupons', 'cards'] : ['detailList', 'payList']
  return {
    ...(kind === 'list' ? values : filled(values)),
    ...Object.fromEntries(lists.map((list) => [list, rowsOf(values[list]).map(filled)])),
  }
}
