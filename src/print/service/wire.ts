/**
 * The agreement between the app and the print service on a shop's PC, beyond the names of the commands. Both sides of the
 * sandbox read it here; where a real service wants something else, this is the file to change.
 */
export const wire = {
  /** Ends each entry of a message: a control character, which no printed text holds. */
  delimiter: '\u001E',
  /** The entry that names a job; the service's answer begins with its value. */
  task: 'taskid',
  acts: { print: 'print', printers: 'printers' },
  /** The kinds of items, in their entry "type". */
  kinds: {
    text: 'text',
    line: 'line',
    rect: 'rect',
    shape: 'shape',
    barcode: 'barcode',
    table: 'table',
    image: 'image',
  },
  /** The initial style of every item. The page fields count the page breaks that a job asks for. */
  style: { fontname: '宋体', fontsize: 9, beginpage: 0, beginpagea: 0 },
  /** Relative to the service's plain web address. */
  previewPath: '/c_dopreview',
} as const

const units: Record<string, number> = { px: 1, mm: 96 / 25.4, cm: 96 / 2.54, in: 96, pt: 96 / 72 }

/** A length such as 120, "120" or "12mm" in pixels, of which an inch has 96; NaN for a percentage. */
export function pixels(length: unknown): number {
  const [, number, unit = 'px'] = /^\s*(-?\d+(?:\.\d+)?)\s*([a-z]+)?\s*$/i.exec(String(length)) ?? []
  return number === undefined ? NaN : Number(number) * (units[unit.toLowerCase()] ?? NaN)
}
