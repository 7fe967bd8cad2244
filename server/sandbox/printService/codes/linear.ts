/** Bars and gaps of a code as dark (1) and light (0) modules of one width. */
export type Modules = string

/** Widths of bar, gap, bar … for each value of Code 128; 103 to 105 start, 106 stops. */
const widths = (
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 ' +
  '223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 ' +
  '112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 ' +
  '311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 ' +
  '122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 ' +
  '214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112'
).split(' ')
const [toC, toB, startB, startC, stop] = [99, 100, 104, 105, 106]

const drawn = (value: number): Modules =>
  [...widths[value]].map((width, at) => String(1 - (at % 2)).repeat(Number(width))).join('')

/** Any ASCII text. Longer runs of digits are packed two by two, as scanners' own printers do. */
export function code128(text: string): Modules | undefined {
  if (!/^[ -~]+$/.test(text)) return undefined
  const values: number[] = []
  let isPacking = false
  for (let at = 0; at < text.length;) {
    const digitCount = /^\d*/.exec(text.slice(at))![0].length
    const needsPacking: boolean = digitCount >= (isPacking ? 2 : 4)
    if (!values.length) values.push(needsPacking ? startC : startB)
    else if (needsPacking !== isPacking) values.push(needsPacking ? toC : toB)
    isPacking = needsPacking
    values.push(isPacking ? Number(text.slice(at, at + 2)) : text.charCodeAt(at) - 32)
    at += isPacking ? 2 : 1
  }
  const check = values.reduce((sum, value, at) => sum + value * Math.max(1, at), 0) % 103
  return [...values, check, stop].map(drawn).join('')
}

const ean = [
  '0001101',
  '0011001',
  '0010011',
  '0111101',
  '0100011',
  '0110001',
  '0101111',
  '0111011',
  '0110111',
  '0001011',
]
/** Which digits of the left half use the other set of bars. This pattern encodes the first digit. */
const parities = ['000000', '001011', '001101', '001110', '010011', '011001', '011100', '010101', '010110', '011010']
const inverted = (modules: Modules) => [...modules].map((module) => (module === '1' ? '0' : '1')).join('')
const reversed = (modules: Modules) => [...modules].reverse().join('')

/** A barcode of 13 digits; with 12 the check digit is added. */
export function ean13(text: string): { modules: Modules; digits: string } | undefined {
  if (!/^\d{12,13}$/.test(text)) return undefined
  const sum = [...text.slice(0, 12)].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0)
  const digits = text.slice(0, 12) + ((10 - (sum % 10)) % 10)
  if (text.length === 13 && text !== digits) return undefined
  const [first, ...rest] = [...digits].map(Number)
  const left = rest
    .slice(0, 6)
    .map((digit, at) => (parities[first][at] === '1' ? reversed(inverted(ean[digit])) : ean[digit]))
  const right = rest.slice(6).map((digit) => inverted(ean[digit]))
  return { modules: `101${left.join('')}01010${right.join('')}101`, digits }
}
