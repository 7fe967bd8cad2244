import type { Roll } from './roll'

const alignments = ['left', 'centre', 'right'] as const
const chinese = new TextDecoder('gb18030')
/** What a printer prints for bytes that it can't read. */
const rubbish = '▯'

/** Draws a bitmap from its bytes, with one rectangle for each run of dots in a row. */
function dots(bytes: number[], perRow: number) {
  return (x: number, y: number) => {
    const path: string[] = []
    for (let row = 0; row * perRow < bytes.length; row++) {
      const bits = bytes
        .slice(row * perRow, (row + 1) * perRow)
        .map((byte) => byte.toString(2).padStart(8, '0'))
        .join('')
      for (const { 0: run, index } of bits.matchAll(/1+/g))
        path.push(`M${x + index} ${y + row}h${run.length}v1h-${run.length}z`)
    }
    return `<path d="${path.join('')}" shape-rendering="crispEdges"/>`
  }
}

/** Reads ESC/POS in chunks of any size, and prints it on the roll. */
export function escPosReader(roll: Roll) {
  let pendingBytes: number[] = []
  let size = 24

  /** How many bytes the next command takes, and what it does. Undefined while some of its bytes are missing. */
  function readCommand([first, second, third, ...rest]: number[]): [length: number, act: () => void] | undefined {
    if (first === 0x0a) return [1, () => roll.newLine(size)]
    if (first === 0x1b && second === 0x40) return [2, () => void ((size = 24), (roll.align = 'left'))]
    if (first === 0x1b && second === 0x61)
      return third === undefined ? undefined : [3, () => void (roll.align = alignments[third] ?? 'left')]
    if (first === 0x1b && second === 0x4a) return third === undefined ? undefined : [3, () => roll.feed(third)]
    if (first === 0x1b && second === 0x72) return third === undefined ? undefined : [3, () => {}]
    if (first === 0x1d && second === 0x21)
      return third === undefined ? undefined : [3, () => void (size = 24 * ((third & 7) + 1))]
    if (first === 0x1d && second === 0x76) {
      const [, perRow, , low, high] = rest
      const length = perRow * (low + high * 256)
      return rest.length < 5 + length || rest.length < 5
        ? undefined
        : [8 + length, () => roll.picture(perRow * 8, length / perRow, dots(rest.slice(5, 5 + length), perRow))]
    }
    if (first >= 0x81)
      return second === undefined
        ? undefined
        : [2, () => roll.write(second < 0x40 ? rubbish : chinese.decode(Uint8Array.of(first, second)), { size })]
    if ((first === 0x1b || first === 0x1d) && second === undefined) return undefined
    return [1, () => roll.write(first < 0x20 ? rubbish : String.fromCharCode(first), { size })]
  }

  return (bytes: Uint8Array) => {
    pendingBytes.push(...bytes)
    for (
      let command = readCommand(pendingBytes.slice(0, 8 + 240 * 30));
      pendingBytes.length && command;
      command = readCommand(pendingBytes.slice(0, 8 + 240 * 30))
    ) {
      const [length, act] = command
      act()
      pendingBytes = pendingBytes.slice(length)
    }
  }
}
