const dictionary = 'Segmenter' in Intl ? new Intl.Segmenter('zh', { granularity: 'word' }) : undefined
/** Technical terms that the browser's dictionary doesn't know. */
const technicalTerms = /(调拨|出入库|出库|入库|到货|出货|退货|后仓|汇总|方案)/

const segmentsOf = (name: string) =>
  dictionary
    ? name
        .split(technicalTerms)
        .flatMap((part) =>
          technicalTerms.test(part) ? part : [...dictionary.segment(part)].map(({ segment }) => segment),
        )
    : [name]

/** Splits a name into words, so that a line can break between them. No part is a single character, and brackets stay with their content. */
export function wordsOf(name: string) {
  const words: string[] = []
  for (const segment of segmentsOf(name)) {
    const last = words.at(-1)
    if (last && (last.length === 1 || (segment.length === 1 && !/[(（]/.test(segment))))
      words[words.length - 1] += segment
    else words.push(segment)
  }
  return words
}
