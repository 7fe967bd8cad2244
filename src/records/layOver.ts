type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)
const isList = (value: unknown): value is Fields[] => Array.isArray(value) && value.every(isRecord)
const same = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)
/** Rows that were never saved have no id: properties, specifications, files and pictures are known by what they are. What stands in their own lists changes. */
const keyOf = ({ propertyId, specValueId, specId, fileUrl, pictureUrl, id, ...rest }: Fields) =>
  String(
    propertyId ||
      specValueId ||
      specId ||
      fileUrl ||
      pictureUrl ||
      id ||
      JSON.stringify(Object.entries(rest).filter(([, value]) => !Array.isArray(value))),
  )

/** Whether a row that was never saved is this one all the same: it has an id by now, and perhaps what was still empty. */
const isSavedAs = (row: Fields, saved: Fields) =>
  !row.id && Object.entries(row).every(([field, value]) => !value || !(field in saved) || same(value, saved[field]))

/**
 * What one user has changed, over what the record is by now. `base` is what he began with: what he left as it was,
 * others may have changed meanwhile.
 */
export function layOver<T>(base: T, mine: T, now: T): T {
  if (same(base, mine)) return now
  if (isRecord(base) && isRecord(mine) && isRecord(now)) {
    const fields = new Set([...Object.keys(now), ...Object.keys(mine)])
    return Object.fromEntries([...fields].map((field) => [field, layOver(base[field], mine[field], now[field])])) as T
  }
  if (isList(base) && isList(mine) && isList(now)) {
    const find = (rows: Fields[], key: string) => rows.find((row) => keyOf(row) === key)
    const kept = now.flatMap((row) => {
      const [before, edited] = [find(base, keyOf(row)), find(mine, keyOf(row))]
      // He took it off; or somebody else has added it.
      if (!edited) return before ? [] : [row]
      return [layOver(before ?? edited, edited, row)]
    })
    // His new rows are there already when they were saved without an answer, or a colleague has added the same.
    const come = now.filter((row) => !find(base, keyOf(row)) && !find(mine, keyOf(row)))
    const added = mine.filter((row) => {
      if (find(now, keyOf(row)) || find(base, keyOf(row))) return false
      const place = come.findIndex((saved) => isSavedAs(row, saved))
      if (place >= 0) come.splice(place, 1)
      return place < 0
    })
    return [...kept, ...added] as T
  }
  return mine
}

/** What a user goes on from after a save without an answer: a field that is by now as he had it has been saved. */
export const goOnFrom = <T extends object>(base: T, sent: T, now: T): T =>
  Object.assign(
    { ...base },
    ...Object.keys(sent)
      .map((field) => field as keyof T)
      .filter((field) => same(sent[field], now[field]))
      .map((field) => ({ [field]: now[field] })),
  )
