/** The query of a list. The names of picked records are stored beside their ids, and aren't sent. */
export type Query = Record<string, unknown>

export const named = (field: string) => `${field}:name`
export const withoutNameFields = (query: Partial<Query>) =>
  Object.fromEntries(Object.entries(query).filter(([field]) => !field.endsWith(':name')))

/** "华美制衣  +3": the first of those that were picked, and how many there are. */
export const summary = (names: unknown[], isCounted = names.length > 1) =>
  isCounted && names.length ? `${names[0]}  +${names.length}` : String(names[0] ?? '')
