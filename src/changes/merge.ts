import { pick } from '@/common'
type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)
const isRows = (value: unknown): value is Fields[] => Array.isArray(value) && value.every(isRecord)
const isPlain = (value: unknown): value is unknown[] => Array.isArray(value) && !value.some(isRecord)
/** Makes values comparable: missing ones count as empty, dates as their text, and "9.50" as 9.5. */
function isSameValue(one: unknown, other: unknown) {
  const [mine, theirs] = [one, other].map((value) =>
    value instanceof Date ? value.toISOString() : String(value ?? ''),
  )
  const isNumber = typeof one === 'number' || typeof other === 'number'
  return mine === theirs || (isNumber && !!mine && !!theirs && Number(mine) === Number(theirs))
}

export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((value, index) => isSame(value, other[index]))
  }
  if (!isRecord(one) || !isRecord(other)) return !Array.isArray(one) && !Array.isArray(other) && isSameValue(one, other)
  return [...new Set([...Object.keys(one), ...Object.keys(other)])].every((field) => isSame(one[field], other[field]))
}

/**
 * Rows that were never saved have no id, so properties, specifications, files and pictures are recognised by their own
 * fields. Lists inside a row don't count, since they change.
 */
const keyOf = ({ propertyId, specValueId, specId, fileUrl, pictureUrl, id, ...rest }: Fields) => {
  const words = Object.entries(rest).filter(([, value]) => !Array.isArray(value))
  return String(propertyId || specValueId || specId || fileUrl || pictureUrl || id || JSON.stringify(words))
}

/** Whether `saved` is the row that was sent without an id. Fields that were empty then may have values by now. */
const isSavedAs = (row: Fields, saved: Fields) =>
  !row.id && Object.entries(row).every(([field, value]) => !value || !(field in saved) || isSame(value, saved[field]))

/** Returns the value to keep if the user and a colleague have changed the same field differently. */
type Clash = (mine: unknown, theirs: unknown) => unknown

function mergePlain(base: unknown[], mine: unknown[], now: unknown[]) {
  const has = (values: unknown[], value: unknown) => values.some((other) => isSame(value, other))
  const kept = now.filter((value) => has(mine, value) || !has(base, value))
  return [...kept, ...mine.filter((value) => !has(base, value) && !has(now, value))]
}

function mergeRows(base: Fields[], mine: Fields[], now: Fields[], clash: Clash) {
  const find = (rows: Fields[], key: string) => rows.find((row) => keyOf(row) === key)
  const keptRows = now.flatMap((row) => {
    const [baseRow, myRow] = [find(base, keyOf(row)), find(mine, keyOf(row))]
    // The user has removed this row, or somebody else has added it.
    if (!myRow) return baseRow ? [] : [row]
    return [mergeValue(baseRow ?? myRow, myRow, row, clash) as Fields]
  })
  // New rows are there already when they were saved without an answer, or a colleague has added the same.
  const newlySaved = now.filter((row) => !find(base, keyOf(row)) && !find(mine, keyOf(row)))
  const addedRows = mine.filter((row) => {
    if (find(now, keyOf(row)) || find(base, keyOf(row))) return false
    const place = newlySaved.findIndex((saved) => isSavedAs(row, saved))
    if (place >= 0) newlySaved.splice(place, 1)
    return place < 0
  })
  return [...keptRows, ...addedRows]
}

function mergeValue(base: unknown, mine: unknown, now: unknown, clash: Clash): unknown {
  if (isSame(base, mine) || isSame(mine, now)) return now
  if (isRecord(base) && isRecord(mine) && isRecord(now)) {
    const fields = new Set([...Object.keys(now), ...Object.keys(mine)])
    return Object.fromEntries(
      [...fields].map((field) => [field, mergeValue(base[field], mine[field], now[field], clash)]),
    )
  }
  if (isRows(base) && isRows(mine) && isRows(now) && [...base, ...mine, ...now].length) {
    return mergeRows(base, mine, now, clash)
  }
  if (isPlain(base) && isPlain(mine) && isPlain(now)) return mergePlain(base, mine, now)
  return isSame(base, now) ? mine : clash(mine, now)
}

/** Merges sets that have a field in common. */
function joinGroups(groups: string[][]) {
  const sets: Set<string>[] = []
  for (const group of groups) {
    const touched = sets.filter((set) => group.some((field) => set.has(field)))
    for (const set of touched) sets.splice(sets.indexOf(set), 1)
    sets.push(new Set([...group, ...touched.flatMap((set) => [...set])]))
  }
  return sets.map((set) => [...set])
}

/**
 * Puts one user's changes over the present record. `base` is what was shown: fields that the user left alone keep their
 * present value, even those that the app doesn't know. `groups` are fields that were set together, such as an area's
 * numbers and names: they are taken together, or not at all. `conflicts` are fields that both have changed differently:
 * the user's values win, except for those that are left as `theirs`.
 */
export function merge<R extends object>(base: R, mine: R, now: R, groups: string[][] = [], theirs: string[] = []) {
  const [baseFields, myFields, presentFields] = [base, mine, now] as Fields[]
  const record: Fields = { ...presentFields }
  const conflicts: string[][] = []
  const sets = joinGroups(groups)
  const fieldNames = new Set([...Object.keys(presentFields), ...Object.keys(myFields)])
  const single = [...fieldNames].filter((field) => !sets.some((set) => set.includes(field))).map((field) => [field])
  for (const fields of [...sets, ...single]) {
    const differs = (one: Fields, other: Fields) => fields.some((field) => !isSame(one[field], other[field]))
    if (!differs(baseFields, myFields) || !differs(myFields, presentFields)) continue
    let clashes = false
    const clash: Clash = (myValue, theirValue) => {
      clashes = true
      return theirs.includes(fields[0]) ? theirValue : myValue
    }
    for (const field of fields)
      record[field] = mergeValue(baseFields[field], myFields[field], presentFields[field], clash)
    // A mix of both choices would be something that nobody has chosen.
    const hasPlainChange = (field: string) =>
      !Array.isArray(presentFields[field]) && !isSame(baseFields[field], presentFields[field])
    if (fields.length > 1 && (clashes || fields.some(hasPlainChange))) {
      clashes = true
      Object.assign(record, pick(theirs.includes(fields[0]) ? presentFields : myFields, fields))
    }
    if (clashes) conflicts.push(fields)
  }
  return { record: record as R, conflicts }
}

/** New rows that have been saved by now, each with the row that was sent. */
function pairSavedRows(base: Fields[], sent: Fields[], now: Fields[]) {
  const newlySaved = now.filter((row) => !base.some((other) => other.id && keyOf(other) === keyOf(row)))
  return sent.flatMap((row, index) => {
    const place = row.id ? -1 : newlySaved.findIndex((saved) => isSavedAs(row, saved))
    return place < 0 ? [] : [{ row, index, saved: newlySaved.splice(place, 1)[0] }]
  })
}

/** A row that was edited again after it was sent, with the number that it got from the save. */
function withNumber(row: Fields, index: number, myRows: Fields[], savedPairs: ReturnType<typeof pairSavedRows>) {
  const isThisRow = (sent: Fields) => isSame(sent, row)
  const isEdited = (sent: Fields) => !myRows.some((other) => isSame(sent, other))
  const savedPair =
    savedPairs.find((other) => isThisRow(other.row)) ??
    savedPairs.find((other) => other.index === index && isEdited(other.row))
  if (row.id || !savedPair) return row
  const edited = Object.entries(row).filter(([field, value]) => !isSame(savedPair.row[field], value))
  return { ...savedPair.saved, ...Object.fromEntries(edited) }
}

/**
 * The base for the user's further changes after a save without an answer. Fields that now have the value that was
 * `sent` were saved, and so were new rows. Without this, they would be taken for a colleague's changes.
 */
export function rebaseChanges<R extends object>(base: R, sent: R, mine: R, now: R) {
  const [baseFields, sentFields, myFields, presentFields] = [base, sent, mine, now] as Fields[]
  const [shown, typed] = [{ ...baseFields }, { ...myFields }]
  for (const field of Object.keys(sentFields)) {
    const lists = [baseFields[field] ?? [], sentFields[field], myFields[field], presentFields[field]]
    if (isSame(sentFields[field], presentFields[field])) shown[field] = presentFields[field]
    else if (lists.every(isRows)) {
      const [baseRows, sentRows, myRows, presentRows] = lists
      const savedPairs = pairSavedRows(baseRows, sentRows, presentRows)
      shown[field] = [
        ...baseRows.filter((row) => row.id || !savedPairs.some((other) => isSame(other.row, row))),
        ...savedPairs.map(({ saved }) => saved),
      ]
      typed[field] = myRows.map((row, index) => withNumber(row, index, myRows, savedPairs))
    }
  }
  return { shown, typed } as { shown: R; typed: R }
}
