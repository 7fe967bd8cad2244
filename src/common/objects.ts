const isNested = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !(value instanceof Date)

/** A deep copy, except that dates are shared. The named fields of the top level become numbers. */
export function DEEP_CLONE<T extends object>(value: T, numberKeys: readonly (keyof T)[] = []): T {
  if (typeof value !== 'object' || value === null) throw new Error('error arguments')
  const copy = (Array.isArray(value) ? [] : {}) as T
  for (const key of Object.keys(value) as (keyof T)[]) {
    const member = value[key]
    if (isNested(member)) copy[key] = DEEP_CLONE(member)
    else copy[key] = numberKeys.includes(key) ? (Number(member) as T[keyof T]) : member
  }
  return copy
}

/** These fields of a record. */
export const pick = <R extends object, K extends keyof R>(record: R, names: readonly K[]) =>
  Object.fromEntries(names.map((name) => [name, record[name]])) as Pick<R, K>

/** Whether two values are the same as JSON: records with the same fields in the same order, lists with the same rows. */
export const isSameJson = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** The record without fields that are undefined, null or "", so that they don't overwrite known values. */
export const filled = <T extends object>(record: T) =>
  Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== null && value !== undefined && value !== ''),
  ) as Partial<T>

/** Parses a JSON text; returns the fallback when it is empty or invalid. Other values are returned unchanged. */
export function safeJsonParse<T>(value: unknown, fallback: T): T
export function safeJsonParse<T = unknown>(value: unknown): T | undefined
export function safeJsonParse(value: unknown, fallback?: unknown): unknown {
  if (value === null || value === undefined || value === '') return fallback
  if (typeof value !== 'string') return value
  const text = value.trim()
  if (['undefined', 'NaN', 'null'].includes(text)) return fallback
  try {
    return JSON.parse(text)
  } catch {
    console.warn('safeJsonParse 解析失败, 原值=', value)
    return fallback
  }
}

/** The labels of the fields in which the rows differ. */
export function hasDifferentValuesInFields<Row extends object>(
  rows: readonly Row[],
  fields: readonly { field: keyof Row; label: string }[],
): string[] {
  return fields.filter(({ field }) => rows.some((row) => row[field] !== rows[0][field])).map(({ label }) => label)
}
