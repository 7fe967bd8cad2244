import { whenIdle } from './whenIdle'

/** Records that never change, each with its JSON: a cart of 500 lines goes out and is kept after each tap. */
const texts = new WeakMap<object, string>()
const bytes = new WeakMap<object, Uint8Array>()

function once<T>(known: WeakMap<object, T>, record: object, make: () => T) {
  if (!known.has(record)) known.set(record, make())
  return known.get(record)!
}
const textOf = (record: object) => once(texts, record, () => JSON.stringify(record))
const encoder = new TextEncoder()
const bytesOf = (record: object) => once(bytes, record, () => encoder.encode(`${textOf(record)},`))

/** To look at all fields of 500 lines takes longer than to write them. */
const isFrozen = (row: unknown) => !!row && typeof row === 'object' && (texts.has(row) || Object.isFrozen(row))
const isFrozenList = (value: unknown): value is object[] =>
  Array.isArray(value) && value.length > 20 && value.every(isFrozen)
const holds = (value: unknown, fits: (part: unknown) => boolean) =>
  !!value && typeof value === 'object' && !Array.isArray(value) && Object.values(value).some(fits)
/** What a form holds for a reload has its lists three records deep. */
const hasFrozenList = (value: unknown, depth = 3): boolean =>
  holds(value, (part) => isFrozenList(part) || (depth > 1 && hasFrozenList(part, depth - 1)))

const joinedText = (records: object[]) => `[${records.map(textOf).join()}]`
/** A list that never changes either is joined once. */
const listText = (records: object[]) =>
  Object.isFrozen(records) ? once(texts, records, () => joinedText(records)) : joinedText(records)

/** The JSON around the long lists of frozen records, and these lists. */
function parted(value: unknown): { around: string[]; lists: object[][] } {
  const lists: object[][] = []
  const mark = `list ${Math.random()}`
  const text = JSON.stringify(value, (_name, part: unknown) => (isFrozenList(part) ? (lists.push(part), mark) : part))
  return { around: text.split(`"${mark}"`), lists }
}

/** As JSON.stringify writes it. A frozen record in a long list is written once, however often its list is. */
export function jsonText(value: unknown): string {
  if (!hasFrozenList(value)) return JSON.stringify(value)
  const { around, lists } = parted(value)
  return around.reduce((text, rest, at) => text + listText(lists[at - 1]) + rest)
}

/** The same for the network. With such a list it is a file: else the screen waits until the browser has translated all of it. */
export function jsonBody(value: unknown): string | Blob {
  if (!hasFrozenList(value)) return JSON.stringify(value)
  const { around, lists } = parted(value)
  return new Blob(around.flatMap((text, at) => (at ? ['[', joined(lists[at - 1]), ']', text] : [text])))
}

function joined(records: object[]) {
  const parts = records.map(bytesOf)
  // Without the last comma.
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let end = 0
  for (const part of parts) {
    all.set(part, end)
    end += part.length
  }
  return all.subarray(0, end - 1)
}

/** Writes a frozen list while the screen has nothing to do, a few records at a time: what is kept of it later has its text. */
export function writeAhead(records: object[]) {
  const left = records.values()
  function goOn() {
    const end = performance.now() + 8
    for (const record of left) {
      textOf(record)
      if (performance.now() > end) return void whenIdle(goOn, 1000)
    }
    listText(records)
  }
  whenIdle(goOn, 1000)
}
