import { ServerError } from './errors'

interface AnsweredPage<T> {
  items?: T[] | null
  totalCount?: number | null
}
/**
 * The answer of a service that is asked for rows: some return no total, have sums beside the page, or return a plain
 * list. Empty parts may be missing, even the whole answer.
 */
export type PageAnswer<T> = (AnsweredPage<T> & { pagedResultDtoList?: AnsweredPage<T> | null }) | T[] | null | undefined

export const answeredPage = <T>(answer: PageAnswer<T>): AnsweredPage<T> =>
  Array.isArray(answer) ? { items: answer } : (answer?.pagedResultDtoList ?? answer ?? {})

/** The rows in an answer: a list in any case. `rowsFrom<Shift>(await call.post('retailPort', 'SdClassProject/GetSdClasss', ask))` */
export const rowsFrom = <T>(answer: PageAnswer<T>): T[] => answeredPage(answer).items ?? []

const plain = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toLowerCase()
/**
 * The row that was asked for by one of its fields: services may search codes by part, and find S10 before S1. Where rows don't
 * have this field, it is the first one.
 */
export function rowWith<T extends object>(answer: PageAnswer<T>, field: keyof T, value: unknown): T | undefined {
  const rows = rowsFrom(answer)
  const exact = rows.find((row) => plain(row[field]) === plain(value))
  return exact ?? (rows[0]?.[field] == null ? rows[0] : undefined)
}

/**
 * Requests a row by one of its fields: at first with few rows, then with all of them if the right one wasn't among
 * these.
 */
export async function findRow<T extends object>(
  ask: (maxResultCount: number) => Promise<PageAnswer<T>>,
  firstCount: number,
  field: keyof T,
  value: unknown,
) {
  const found = await ask(firstCount)
  const row = rowWith(found, field, value)
  return row || rowsFrom(found).length < firstCount ? row : rowWith(await ask(9999), field, value)
}

/**
 * All rows of a service that returns a limited number at once. It is asked for the next ones until all are there, or
 * until it has no new one.
 */
export async function allRows<T extends { id: unknown }>(
  size: number,
  ask: (part: { SkipCount: number; MaxResultCount: number }) => Promise<PageAnswer<T>>,
) {
  const rows = new Map<unknown, T>()
  for (;;) {
    const countBefore = rows.size
    const { items, totalCount } = answeredPage(await ask({ SkipCount: countBefore, MaxResultCount: size }))
    const found = items ?? []
    for (const row of found) rows.set(row.id, row)
    const isLast = totalCount ? rows.size >= totalCount : found.length < size
    if (isLast || rows.size === countBefore) return { items: [...rows.values()], totalCount: totalCount ?? 0 }
  }
}

/** A type that allows null already stays as it is. */
type MayLack<T> = null extends T
  ? T
  : T extends readonly unknown[]
    ? T | null | undefined
    : 'items' extends keyof T
      ? { [Name in keyof T]: T[Name] extends readonly unknown[] ? T[Name] | null | undefined : T[Name] }
      : T
/**
 * What a service may return when it is asked for a `T`: lists without rows may be missing or null, and so may the
 * answer itself where it is a list. `rowsFrom` and `withLists` restore them. Nested lists are restored where their
 * records are loaded.
 */
export type Answer<T> = [T] extends [readonly unknown[] | null | undefined]
  ? MayLack<T>
  : T extends Blob
    ? T
    : T extends object
      ? { [Name in keyof T]: MayLack<T[Name]> }
      : T

type WithLists<T, Names extends keyof T> = { [Name in keyof T]: Name extends Names ? NonNullable<T[Name]> : T[Name] }

/**
 * A record whose named lists are there, if only empty: `withLists(await call.get<Order>('retailPort', path, ask), 'payments')`.
 * Null is a page without rows; a record that is null isn't there, and must not be shown, printed or saved as an empty one.
 */
export function withLists<T extends object, Names extends keyof T>(
  record: T | null | undefined,
  ...names: Names[]
): WithLists<T, Names> {
  if (!record && !names.some((name) => name === 'items')) throw new ServerError(['recordGone', '记录不存在或已被删除'])
  const missing = names.filter((name) => !record?.[name]).map((name) => [name, []])
  return { ...record, ...Object.fromEntries(missing) } as WithLists<T, Names>
}
