const cell = (value: unknown) => {
  const own = value === null || value === undefined ? '' : String(value)
  // A spreadsheet would evaluate a name that begins like a formula.
  const text = typeof value === 'string' && /^[=+\-@\t\r]/.test(own) && Number.isNaN(Number(own)) ? `'${own}` : own
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** Rows as lines of a CSV file, each with its end. */
export const convertToCSV = (columns: readonly string[], rows: readonly object[]) =>
  rows.map((row) => `${columns.map((name) => cell((row as Record<string, unknown>)[name])).join()}\r\n`).join('')
