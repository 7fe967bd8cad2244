import { code128 } from '../printService/codes/linear'
import type { Roll } from './roll'

const chinese = new TextDecoder('gb18030')
/** The height of a Chinese character in dots, by font. */
const heights: Record<string, number> = { 55: 16, 20: 20 }

/** A barcode with its text below. */
export function drawCode(
  roll: Roll,
  code: string,
  { x, y, height, width, hasText }: { x: number; y: number; height: number; width: number; hasText: boolean },
) {
  const path = [...(code128(code) ?? '').matchAll(/1+/g)].map(
    ({ 0: run, index }) => `M${x + index * width} ${y}h${run.length * width}v${height}h-${run.length * width}z`,
  )
  roll.mark(`<path d="${path.join('')}" shape-rendering="crispEdges"/>`)
  if (hasText) roll.place(code, x, y + height + 5, 24)
}

/** Draws one label from its lines, and ignores unknown commands. */
function draw(lines: string[], roll: Roll) {
  let hasText = false
  for (const line of lines) {
    const [command, ...fields] = line.split(' ')
    if (command === 'TEXT') {
      const [font, , x, y, ...text] = fields
      roll.place(text.join(' '), Number(x), Number(y), heights[font] ?? 24)
    }
    if (command === 'BARCODE-TEXT') hasText = fields[0] !== 'OFF'
    if (command === 'BARCODE') {
      const [, width, , height, x, y, ...data] = fields.map((field, at) => (at && at < 6 ? Number(field) : field))
      drawCode(roll, data.join(' '), {
        x: Number(x),
        y: Number(y),
        height: Number(height),
        width: Number(width),
        hasText,
      })
    }
  }
}

/** Reads CPCL as its bytes arrive. Each "PRINT" prints as many labels as the header says. */
export function cpclReader(newRoll: () => Roll, out: (roll: Roll) => void) {
  let pendingBytes: number[] = []
  return (bytes: Uint8Array) => {
    pendingBytes.push(...bytes)
    const text = chinese.decode(Uint8Array.from(pendingBytes)).replace(/^[^]*\r\nABORT\r\n/, '')
    const jobs = text.split(/^PRINT\r\n/m)
    if (jobs.length < 2) return
    pendingBytes = []
    for (const job of jobs.slice(0, -1)) {
      const lines = job.split('\r\n')
      const quantity = Number(/^! 0 200 200 \d+ (\d+)$/.exec(lines[0])?.[1] ?? 0)
      for (let copy = 0; copy < quantity; copy++) {
        const roll = newRoll()
        draw(lines.slice(1), roll)
        out(roll)
      }
    }
  }
}
