/** Error correction M of versions 1 to 10: correction bytes per block, then the data bytes of each block. */
const versions: [correction: number, blocks: number[]][] = [
  [10, [16]],
  [16, [28]],
  [26, [44]],
  [18, [32, 32]],
  [24, [43, 43]],
  [16, [27, 27, 27, 27]],
  [18, [31, 31, 31, 31]],
  [22, [38, 38, 39, 39]],
  [22, [36, 36, 36, 37, 37]],
  [26, [43, 43, 43, 43, 44]],
]
/** Centres of the alignment patterns, by version. */
const alignment = [[], [6, 18], [6, 22], [6, 26], [6, 30], [6, 34], [6, 22, 38], [6, 24, 42], [6, 26, 46], [6, 28, 50]]

const exponents: number[] = []
for (let at = 0, value = 1; at < 255; at++, value = value & 128 ? (value << 1) ^ 285 : value << 1) exponents.push(value)
const times = (a: number, b: number) => (a && b ? exponents[(exponents.indexOf(a) + exponents.indexOf(b)) % 255] : 0)

/** The remainder of the data divided by the generator of that length. These bytes can repair a damaged code. */
function correctionOf(data: number[], length: number) {
  let generator = [1]
  for (let at = 0; at < length; at++) {
    generator = [...generator, 0].map((value, index) => value ^ times(generator[index - 1] ?? 0, exponents[at]))
  }
  const rest = [...data, ...Array<number>(length).fill(0)]
  for (let at = 0; at < data.length; at++) {
    const factor = rest[at]
    generator.forEach((value, index) => (rest[at + index] ^= times(value, factor)))
  }
  return rest.slice(data.length)
}

const bits = (value: number, length: number) => value.toString(2).padStart(length, '0')

/** Length and text, padded to the version's capacity, in interleaved blocks. */
function codewords(bytes: Uint8Array, version: number) {
  const [correction, sizes] = versions[version - 1]
  const capacity = sizes.reduce((sum, size) => sum + size, 0)
  const text = [...bytes].map((byte) => bits(byte, 8)).join('')
  let stream = `0100${bits(bytes.length, version < 10 ? 8 : 16)}${text}0000`.slice(0, capacity * 8)
  stream = stream.padEnd(Math.ceil(stream.length / 8) * 8, '0')
  const data = stream.match(/.{8}/g)!.map((byte) => parseInt(byte, 2))
  for (let fill = 236; data.length < capacity; fill ^= 236 ^ 17) data.push(fill)
  let from = 0
  const blocks = sizes.map((size) => data.slice(from, (from += size)))
  const woven = (parts: number[][]) =>
    Array.from({ length: Math.max(...parts.map(({ length }) => length)) }, (_, at) =>
      parts.map((part) => part[at]),
    ).flat()
  const all = [...woven(blocks), ...woven(blocks.map((block) => correctionOf(block, correction)))]
  return all
    .filter((byte) => byte !== undefined)
    .map((byte) => bits(byte, 8))
    .join('')
}

/** A value with its check bits, as in the format and version areas. */
function checked(value: number, generator: number, length: number) {
  const shift = generator.toString(2).length - 1
  let rest = value << shift
  while (rest.toString(2).length > shift) rest ^= generator << (rest.toString(2).length - shift - 1)
  return bits((value << shift) | rest, length)
}

type Square = (boolean | undefined)[][]

function fixedMarks(size: number, version: number): Square {
  const square: Square = Array.from({ length: size }, () => Array<boolean | undefined>(size).fill(undefined))
  const rings = (row: number, column: number, radius: number, light: number[]) => {
    for (let y = -radius; y <= radius; y++) {
      for (let x = -radius; x <= radius; x++) {
        const isInside = square[row + y] && column + x >= 0 && column + x < size
        if (isInside) square[row + y][column + x] = !light.includes(Math.max(Math.abs(x), Math.abs(y)))
      }
    }
  }
  for (const [row, column] of [
    [3, 3],
    [3, size - 4],
    [size - 4, 3],
  ])
    rings(row, column, 4, [2, 4])
  const centres = alignment[version - 1]
  for (const row of centres)
    for (const column of centres) if (square[row][column] === undefined) rings(row, column, 2, [1])
  for (let at = 8; at < size - 8; at++) square[6][at] = square[at][6] = at % 2 === 0

  // Error correction M has the number 0, and so has the mask that is used.
  const format = [...bits(parseInt(checked(0, 0b10100110111, 15), 2) ^ 0b101010000010010, 15)].map((bit) => bit === '1')
  format.forEach((bit, at) => {
    square[8][at < 6 ? at : at < 8 ? at + 1 : size - 15 + at] = bit
    square[at < 7 ? size - 1 - at : at < 9 ? 15 - at : 14 - at][8] = bit
  })
  square[8][size - 8] = format[7]
  square[size - 8][8] = true
  if (version >= 7) {
    ;[...checked(version, 0b1111100100101, 18)].reverse().forEach((bit, at) => {
      const [long, short] = [Math.floor(at / 3), size - 11 + (at % 3)]
      square[short][long] = square[long][short] = bit === '1'
    })
  }
  return square
}

/** A QR code as rows of dark and light modules; nothing when the text is too long (213 bytes). */
export function qrCode(text: string): boolean[][] | undefined {
  const bytes = new TextEncoder().encode(text)
  const version =
    1 +
    versions.findIndex(([, sizes], at) => bytes.length + (at < 9 ? 2 : 3) <= sizes.reduce((sum, size) => sum + size, 0))
  if (!version) return undefined
  const size = 17 + version * 4
  const square = fixedMarks(size, version)
  const data = codewords(bytes, version)
  let bitIndex = 0
  // Up and down in columns of two, from the right; the column of the timing pattern is skipped.
  for (let right = size - 1, up = true; right > 0; right -= 2, up = !up) {
    if (right === 6) right--
    for (let step = 0; step < size; step++) {
      const row = up ? size - 1 - step : step
      for (const column of [right, right - 1]) {
        if (square[row][column] === undefined)
          square[row][column] = (data[bitIndex++] === '1') !== ((row + column) % 2 === 0)
      }
    }
  }
  return square as boolean[][]
}
