import { encode, printable } from './gb18030'
import type { Raster } from './raster'

const [escape, group, LF] = [0x1b, 0x1d, 0x0a]
const alignments = { lt: 0, ct: 1, rt: 2 }

/** Collects a receipt's bytes in ESC/POS, the language of small receipt printers. */
export class PrinterJobBuilder {
  /** The job begins with a reset, since the previous job may have changed the printer's settings. */
  private readonly bytes = [escape, 0x40]

  private add(...bytes: number[]) {
    this.bytes.push(...bytes)
    return this
  }

  text = (text: string) => this.add(...encode(printable(text)))

  /** Prints a line without blanks at its end, which would only take time. */
  print = (text: string) => this.text(text.trimEnd()).println()
  println = () => this.add(LF)
  setAlign = (side: keyof typeof alignments) => this.add(escape, 0x61, alignments[side])
  /** Multiplies the usual width and height of the text. */
  setSize = (width: 1 | 2, height: 1 | 2) => this.add(group, 0x21, ((width - 1) << 4) | (height - 1))
  /** The second colour of a printer that has two. */
  setColor = (colour: 0 | 1) => this.add(escape, 0x72, colour)

  /** A centred picture in its own size. */
  printImage({ width, rows, bytes }: Raster) {
    this.add(escape, 0x61, 1, group, 0x76, 0x30, 0, width, 0, rows & 0xff, rows >> 8)
    for (const byte of bytes) this.bytes.push(byte)
    return this.add(escape, 0x4a, 3)
  }

  buffer = () => Uint8Array.from(this.bytes)
}
