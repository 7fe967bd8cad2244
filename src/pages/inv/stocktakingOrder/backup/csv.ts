const cell = (value: unknown) => {
  const text = value === null || value === undefined ? '' : String(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** Rows as lines of a CSV file, each with its end. */
export const convertToCSV = (columns: readonly string[], rows: readonly object[]) =>
  rows.map((row) => `${columns.map((name) => cell((row as Record<string, unknown>)[name])).join()}\r\n`).join('')
