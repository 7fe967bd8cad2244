import { decimalText } from './digits'

const digits = '零壹贰叁肆伍陆柒捌玖'
const units = ['', '拾', '佰', '仟']
const groups = ['', '万', '亿', '兆']

function spell(whole: string) {
  let text = ''
  let zeros = 0
  for (let index = 0; index < whole.length; index++) {
    const digit = Number(whole[index])
    const place = whole.length - 1 - index
    if (digit) {
      text += (zeros ? '零' : '') + digits[digit] + units[place % 4]
      zeros = 0
    } else zeros++
    if (place % 4 === 0 && zeros < 4) text += groups[place / 4]
  }
  return text
}

/** An amount in capital numerals, as invoices and receipts need it. Empty from 10^16 on, for which there are no words. */
export function smallToBig(amount: number | string = 0): string {
  const number = Number(amount)
  if (amount === '' || !(Math.abs(number) < 1e16)) return ''
  if (number < 0) return `负${smallToBig(-number)}`
  const [whole, decimals = ''] = decimalText(number).split('.')
  const [jiao, fen] = Array.from(decimals, Number)
  const yuan = number >= 1 ? `${spell(whole)}元` : ''
  const text = yuan + (jiao ? `${digits[jiao]}角` : '') + (fen ? `${digits[fen]}分` : '')
  return text ? text + (decimals ? '' : '整') : '零元整'
}
