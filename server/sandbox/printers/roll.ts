/** Dots per millimetre of paper. */
export const density = 8
const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const isWide = (char: string) => char.charCodeAt(0) > 0xff

export interface Style {
  /** The height and width of a Chinese character in dots. ASCII characters are half as wide. */
  size?: number
  align?: 'left' | 'centre' | 'right'
  bold?: boolean
  underline?: boolean
  /** The width of a space relative to a digit, in proportional type. */
  blank?: number
}

interface Glyph extends Style {
  char: string
  size: number
  width: number
}

/** A printed sheet: its drawing, and the text of its lines. */
export interface Sheet {
  printer: string
  at: number
  /** In mm. */
  width: number
  height: number
  svg: string
  text: string
}

/** Paper under a print head. Lines are set glyph by glyph at the head's own dots, and break where the paper ends. */
export class Roll {
  y = 0
  private readonly marks: string[] = []
  private readonly lines: string[] = []
  private line: Glyph[] = []
  align: NonNullable<Style['align']> = 'left'

  /** The dots that the head can reach. */
  constructor(readonly width: number) {}

  get isEmpty() {
    return !this.marks.length && !this.line.length
  }

  /** Adds to the current line; each "\n" ends one. */
  write(text: string, { size = 24, blank = 1, ...style }: Style = {}) {
    if (style.align) this.align = style.align
    for (const char of text.replaceAll('\r', '')) {
      if (char === '\n') this.newLine(size)
      else {
        const width = isWide(char) ? size : (size / 2) * (char === ' ' ? blank : 1)
        if (this.line.reduce((sum, glyph) => sum + glyph.width, width) > this.width) this.newLine(size)
        this.line.push({ char, size, width, ...style })
      }
    }
  }

  newLine(size = 24) {
    const height = Math.max(size, ...this.line.map((glyph) => glyph.size))
    const used = this.line.reduce((sum, { width }) => sum + width, 0)
    this.set(
      this.line,
      { left: 0, centre: (this.width - used) / 2, right: this.width - used }[this.align],
      this.y,
      height,
    )
    this.lines.push(this.line.map(({ char }) => char).join(''))
    this.line = []
    this.y += height + 6
  }

  /** A separate text at a given position, as on labels. */
  place(text: string, x: number, y: number, size: number) {
    this.set(
      [...text].map((char) => ({ char, size, width: isWide(char) ? size : size / 2 })),
      x,
      y,
      size,
    )
    this.lines.push(text)
  }

  private set(glyphs: Glyph[], left: number, top: number, height: number) {
    let x = left
    let run: { places: number[]; text: string; glyph: Glyph } | undefined
    const end = () => {
      if (!run) return
      const {
        places,
        text,
        glyph: { size, bold },
      } = run
      this.marks.push(
        `<text x="${places.join(' ')}" y="${top + height - size * 0.14}" font-size="${size}"${bold ? ' font-weight="bold"' : ''}>${escaped(text)}</text>`,
      )
      run = undefined
    }
    for (const glyph of glyphs) {
      if (glyph.underline)
        this.marks.push(`<path d="M${x} ${top + height}h${glyph.width}" stroke="#000" stroke-width="2"/>`)
      if (run && (run.glyph.size !== glyph.size || run.glyph.bold !== glyph.bold)) end()
      if (glyph.char === ' ') end()
      else {
        run ??= { places: [], text: '', glyph }
        run.places.push(x)
        run.text += glyph.char
      }
      x += glyph.width
    }
    end()
  }

  rule(thickness = 2, dashed = false) {
    if (this.line.length) this.newLine()
    this.marks.push(
      `<path d="M0 ${this.y + 4}H${this.width}" stroke="#000" stroke-width="${thickness}"${dashed ? ' stroke-dasharray="8 4"' : ''}/>`,
    )
    this.y += thickness + 8
  }

  feed(dots: number) {
    if (this.line.length) this.newLine()
    this.y += dots
  }

  /** Anything else, drawn in a frame of this size. */
  picture(width: number, height: number, draw: (x: number, y: number) => string) {
    if (this.line.length) this.newLine()
    const left = { left: 0, centre: (this.width - width) / 2, right: this.width - width }[this.align]
    this.marks.push(draw(Math.max(0, left), this.y))
    this.y += height + 4
  }

  image(base64: string, width: number, height: number) {
    this.picture(
      width,
      height,
      (x, y) =>
        `<image x="${x}" y="${y}" width="${width}" height="${height}" href="data:image/png;base64,${escaped(base64)}" style="image-rendering:pixelated"/>`,
    )
  }

  mark(svg: string, text?: string) {
    this.marks.push(svg)
    if (text) this.lines.push(text)
  }

  /** The paper as it is torn off; its height is given for labels. */
  end(printer: string, paper: number, label?: number): Sheet {
    if (this.line.length) this.newLine()
    const height = label ?? Math.ceil(this.y / density) + 6
    const margin = (paper * density - this.width) / 2
    return {
      printer,
      at: Date.now(),
      width: paper,
      height,
      text: this.lines.map((line) => line.trimEnd()).join('\n'),
      svg: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-margin} ${label ? 0 : -16} ${paper * density} ${height * density}" width="${paper}mm" height="${height}mm">${this.marks.join('')}</svg>`,
    }
  }
}
