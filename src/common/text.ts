/** Fills "{0}", "{1}" with the values, or "{name}" with a single record's fields. Without a value a place stays. */
export function formatText(text: string, ...values: unknown[]): string {
  const [first] = values
  const isRecord = values.length === 1 && typeof first === 'object' && first !== null
  const source = new Map<string, unknown>(Object.entries(isRecord ? first : values))
  return text.replace(/\{([^{}]+)\}/g, (place, name: string) => String(source.get(name) ?? place))
}

/** Replaces every match of a regular expression, in every line. */
export const replacePattern = (text: string, pattern: string | RegExp, replacement: string) =>
  text.replace(new RegExp(pattern, 'gm'), replacement)

/** The first character in upper case. */
export const toUpperCase = (text: string) => (text ? text[0].toUpperCase() + text.slice(1) : undefined)
