import { withoutNoise } from './withoutNoise'

/**
 * Replaces "{0}", "{1}" by the values, or "{name}" by the fields of a single record. Placeholders without a value stay.
 * "{0|piece|pieces}" chooses the word that fits the number, for languages with a plural: "{0} {0|piece|pieces}". With more
 * than two words the number is their position: "{0|January|February|…}".
 */
export function formatText(text: string | null | undefined, ...values: unknown[]): string {
  const [first] = values
  const isRecord = values.length === 1 && typeof first === 'object' && first !== null
  const source = new Map<string, unknown>(Object.entries(isRecord ? first : values))
  return (text ?? '').replace(/\{([^{}]+)\}/g, (place, inner: string) => {
    const [name, ...words] = inner.split('|')
    const given = source.get(name)
    const value = typeof given === 'number' ? withoutNoise(given) : given
    if (words.length < 2) return String(value ?? place)
    const index = words.length > 2 ? Number(value) - 1 : Number(Number(value) !== 1)
    return words[index] ?? String(value ?? place)
  })
}

/** Replaces every match of a regular expression, in every line. */
export const replacePattern = (text: string, pattern: string | RegExp, replacement: string) =>
  text.replace(new RegExp(pattern, 'gm'), replacement)

/** The first character in upper case. */
export const toUpperCase = (text: string) => (text ? text[0].toUpperCase() + text.slice(1) : undefined)
