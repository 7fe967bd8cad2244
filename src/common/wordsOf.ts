const dictionary = 'Segmenter' in Intl ? new Intl.Segmenter('zh', { granularity: 'word' }) : undefined
/** Technical terms that the browser's dictionary doesn't know. */
const own = /(调拨|出入库|出库|入库|到货|出货|退货|后仓|汇总|方案)/

const segmentsOf = (name: string) =>
  dictionary
    ? name
        .split(own)
        .flatMap((part) => (own.test(part) ? part : [...dictionary.segment(part)].map(({ segment }) => segment)))
    : [name]

/** Splits a name into words, so that a line can break between them. No part is a single character, and brackets stay with their content. */
export function wordsOf(name: string) {
  const found: string[] = []
  for (const segment of segmentsOf(name)) {
    const last = found.at(-1)
    if (last && (last.length === 1 || (segment.length === 1 && !/[(（]/.test(segment))))
      found[found.length - 1] += segment
    else found.push(segment)
  }
  return found
}
