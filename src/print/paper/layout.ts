/** The cells that a text takes on a line: two for a Chinese character, one for everything else. */
export function getStringWidth(text: string) {
  let width = text.length
  for (let at = 0; at < text.length; at++) if (text[at] >= '\u4e00' && text[at] <= '\u9fa5') width++
  return width
}

interface Differences {
  /** The cells shared by two texts, or by two pairs with a gap between them. */
  pair?: number
  gap?: number
  three?: number
  /** How many cells wider the first of five columns is. */
  firstOfFive?: number
  /** If the third of four texts is longer than this, the extra cells are taken from the space after it. */
  thirdOfFour?: number
}

/** Lays out texts in columns, for paper with `width` cells a line. Texts are never cut. */
export function createLayout(
  width: number,
  { pair = width - 4, gap = 4, three = width, firstOfFive = 0, thirdOfFour = Infinity }: Differences = {},
) {
  /**
   * The free cells after a text in one of several columns. They are rounded down, since 32 can't be divided by three.
   */
  const room = (text: string, whole: number, columns = 1) =>
    Math.floor((whole - ((getStringWidth(text) * columns) % whole)) / columns)

  /** Adds a blank after a full column where two numbers would read as one. */
  const joined = (texts: string[], rooms: number[]) =>
    texts
      .map(
        (text, at) => text + ' '.repeat(rooms[at] || (/\d$/.test(text) && /^[-\d]/.test(texts[at + 1] ?? '') ? 1 : 0)),
      )
      .join('')

  const sides = (left: string, right: string, parts = 1, less = 0) =>
    left + ' '.repeat(Math.max(room(left + right, pair, parts) - less, less ? 1 : 0)) + right

  const layout = {
    width,
    /** A whole line of one character; at double size half as many fill it. */
    fillLine: (fill = '-', size = 1) => fill.repeat(width / size),
    fillAround(text: string, fill = ' ') {
      const rest = width - getStringWidth(text)
      return rest > 0 ? fill.repeat(Math.ceil(rest / 2)) + text + fill.repeat(Math.floor(rest / 2)) : text
    },
    inline: (left: string, right: string) => sides(left, right),
    inlinethree: (...texts: string[]) =>
      joined(
        texts,
        texts.map((text) => room(text, three, 3)),
      ),
    inlinefour: (one: string, two: string, three: string, four: string) =>
      sides(one, two, 2) + ' '.repeat(gap) + sides(three, four, 2, Math.max(0, getStringWidth(three) - thirdOfFour)),
    inlinefive: (...texts: string[]) =>
      joined(
        texts,
        texts.map((text, at) => room(text, width, 5) + (at ? 0 : firstOfFive)),
      ),
    /** Lays out one to five texts. The columns depend on how many there are. */
    line(texts: string[]): string {
      const [one, two, three, four] = texts
      if (texts.length < 2) return one
      if (texts.length === 2) return layout.inline(one, two)
      if (texts.length === 4) return layout.inlinefour(one, two, three, four)
      return texts.length === 3 ? layout.inlinethree(...texts) : layout.inlinefive(...texts)
    },
  }
  return layout
}
export type Layout = ReturnType<typeof createLayout>

/** The handhelds' own printers have more cells a line than the others, since their blanks are narrow. */
export const handheldLayout = createLayout(50, { pair: 50, gap: 17, three: 80, firstOfFive: 4, thirdOfFour: 6 })
