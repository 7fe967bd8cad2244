import { whenIdle } from './whenIdle'

/** The JSON of records that never change. It is kept, because a cart of 500 lines is sent and stored after each tap. */
const texts = new WeakMap<object, string>()
const bytes = new WeakMap<object, Uint8Array>()

function once<T>(known: WeakMap<object, T>, record: object, make: () => T) {
  if (!known.has(record)) known.set(record, make())
  return known.get(record)!
}
const textOf = (record: object) => once(texts, record, () => JSON.stringify(record))
const encoder = new TextEncoder()
const bytesOf = (record: object) => once(bytes, record, () => encoder.encode(`${textOf(record)},`))
/** Converts a frozen record before it is sent, because the request would otherwise convert all its records at once. */
export const cacheJsonBytes = (record: object) => void bytesOf(record)

/**
 * Only frozen records count as unchangeable, because comparing all fields of 500 lines would take longer than
 * converting them.
 */
const isFrozen = (row: unknown) => !!row && typeof row === 'object' && (texts.has(row) || Object.isFrozen(row))
const isFrozenList = (value: unknown): value is object[] =>
  Array.isArray(value) && value.length > 20 && value.every(isFrozen)
const holds = (value: unknown, fits: (part: unknown) => boolean) =>
  !!value && typeof value === 'object' && !Array.isArray(value) && Object.values(value).some(fits)
/** Forms store their lists up to three records deep. */
const hasFrozenList = (value: unknown, depth = 3): boolean =>
  holds(value, (part) => isFrozenList(part) || (depth > 1 && hasFrozenList(part, depth - 1)))

const joinedText = (records: object[]) => `[${records.map(textOf).join()}]`
/** The text of a frozen list is kept, too. */
const listText = (records: object[]) =>
  Object.isFrozen(records) ? once(texts, records, () => joinedText(records)) : joinedText(records)

/** Splits a value's JSON around its long lists of frozen records. */
function parted(value: unknown): { around: string[]; lists: object[][] } {
  const lists: object[][] = []
  const mark = `list ${Math.random()}`
  const text = JSON.stringify(value, (_name, part: unknown) => (isFrozenList(part) ? (lists.push(part), mark) : part))
  return { around: text.split(`"${mark}"`), lists }
}

/** The same text as JSON.stringify, but each frozen record in a long list is converted only once. */
export function jsonText(value: unknown): string {
  if (!hasFrozenList(value)) return JSON.stringify(value)
  const { around, lists } = parted(value)
  return around.reduce((text, rest, at) => text + listText(lists[at - 1]) + rest)
}

/**
 * The body of a request. With a long list it is a Blob, because the screen would freeze while the browser encodes a
 * text.
 */
export function jsonBody(value: unknown): string | Blob {
  if (!hasFrozenList(value)) return JSON.stringify(value)
  const { around, lists } = parted(value)
  return new Blob(around.flatMap((text, at) => (at ? ['[', joined(lists[at - 1]), ']', text] : [text])))
}

function joined(records: object[]) {
  const parts = records.map(bytesOf)
  // Leaves out the last comma.
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let end = 0
  for (const part of parts) {
    all.set(part, end)
    end += part.length
  }
  return all.subarray(0, end - 1)
}

/** Converts a frozen list while the screen is idle, a few records at a time, so that storing it later is fast. */
export function cacheJson(records: object[]) {
  const remainingRecords = records.values()
  function goOn() {
    const end = performance.now() + 8
    for (const record of remainingRecords) {
      textOf(record)
      if (performance.now() > end) return void whenIdle(goOn, 1000)
    }
    listText(records)
  }
  whenIdle(goOn, 1000)
}
