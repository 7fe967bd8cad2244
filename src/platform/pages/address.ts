/** A page's parameters: untrusted texts, each decoded once, when it is read. */
export class PageQuery {
  constructor(readonly raw: Readonly<Record<string, string>>) {}

  has(name: string) {
    return name in this.raw
  }
  text(name: string) {
    const value = this.raw[name] ?? ''
    try {
      return decodeURIComponent(value)
    } catch {
      return value
    }
  }
  /** NaN when absent or no number. */
  number(name: string) {
    const text = this.text(name).trim()
    return text ? Number(text) : NaN
  }
  /**
   * The id of the page's record: 0 when missing, -1 (which no record has) when it can't be read. Otherwise a broken id
   * would load all records.
   */
  id(name: string) {
    const id = this.number(name)
    return Number.isInteger(id) ? id : this.text(name).trim() ? -1 : 0
  }
  flag(name: string) {
    return ['true', '1'].includes(this.text(name))
  }
  json<T>(name: string): T | undefined {
    try {
      return JSON.parse(this.text(name)) as T
    } catch {
      return undefined
    }
  }
}

export interface Address {
  /** "pages/inv/select/select": no leading slash, no query. */
  route: string
  query: PageQuery
  /** Route and query as they were given, without leading slashes and dots. */
  full: string
}

/**
 * The query begins at the first "?"; pairs are split at "&" and at their first "=", since a value may contain an
 * address of its own. "/pages/…" and "../../../pages/…" name the same page.
 */
export function parseAddress(address: string): Address {
  const full = address.replace(/^(?:\.{0,2}\/)+/, '')
  const start = full.indexOf('?')
  const raw: Record<string, string> = {}
  if (start >= 0) {
    for (const pair of full.slice(start + 1).split('&')) {
      if (!pair) continue
      const equals = pair.indexOf('=')
      if (equals < 0) raw[pair] = ''
      else raw[pair.slice(0, equals)] = pair.slice(equals + 1)
    }
  }
  return { route: start < 0 ? full : full.slice(0, start), query: new PageQuery(raw), full }
}

/** A route with its parameters encoded; undefined ones are left out, records are written as JSON. */
export function pageAddress(route: string, query: Record<string, unknown> = {}) {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => {
      const text = typeof value === 'object' ? JSON.stringify(value) : String(value)
      return `${name}=${encodeURIComponent(text)}`
    })
  return pairs.length ? `${route}?${pairs.join('&')}` : route
}
