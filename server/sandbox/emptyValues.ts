import type { MiddlewareHandler } from 'hono'

/** Fields whose absence has a meaning of its own, so they stay as they are, present or missing. */
const saysMore = new Set([
  // The envelope, the sign-in, and how an order may be returned.
  ...['result', 'error', 'error_description', 'returnType'],
])

type Record = { [name: string]: unknown }
const isEmpty = (field: unknown) => field === null || field === '' || (Array.isArray(field) && !field.length)
const isRecord = (value: unknown): value is Record => !!value && typeof value === 'object' && !Array.isArray(value)

/** What services that can't store a missing date send instead. */
export const noDate = '0001-01-01T00:00:00'
const mayBeDate = (name: string, field: unknown) => /(time|date)$/i.test(name) && !Array.isArray(field)

/**
 * An answer whose empty texts and lists are in turn missing, null and empty, since real services use all three; empty
 * dates are also the year 1. Records of a list may have null for a field that others have. After `turn` 0, 1 and 2 each
 * empty field has taken all three forms, and after 3 each date all four.
 */
export function varyEmptyFields(answer: unknown, turn: number): unknown {
  const vary = (value: unknown, namesInList: Set<string>): unknown => {
    if (Array.isArray(value)) {
      const names = new Set(value.filter(isRecord).flatMap((record) => Object.keys(record)))
      return value.map((item) => vary(item, names))
    }
    if (!isRecord(value)) return value
    const fields = Object.entries(value).flatMap(([name, field]) => {
      // An answer that is an empty list may be null, but not missing.
      if (name === 'result' && Array.isArray(field) && !field.length) return [[name, turn++ % 2 ? field : null]]
      if (saysMore.has(name) || !isEmpty(field)) return [[name, vary(field, new Set())]]
      // A null may stand for a number, a text or a list, so it isn't replaced by "" or [].
      const ways = [undefined, null, ...(mayBeDate(name, field) ? [noDate] : []), field]
      const way = ways[turn++ % ways.length]
      return way === undefined ? [] : [[name, way]]
    })
    const missing = [...namesInList].filter((name) => !(name in value) && !saysMore.has(name) && turn++ % 3 === 1)
    return Object.fromEntries([...fields, ...missing.map((name) => [name, null])])
  }
  return vary(answer, new Set())
}

/** Changes the answers of these addresses on their way out. The sandbox's own pages get theirs unchanged. */
const changeAnswers =
  (change: (answer: unknown) => unknown, addresses = /^\/(?!sandbox\/)/): MiddlewareHandler =>
  async (context, next) => {
    await next()
    if (!addresses.test(context.req.path)) return
    if (!context.res.headers.get('content-type')?.includes('json')) return
    const { status, headers } = context.res
    const answer = change(await context.res.json())
    context.res = new Response(JSON.stringify(answer), { status, headers })
  }

/** Changes the answers of all services, so that tests find code that can't read one of the three forms. */
export const varyAnswers = (turn: number) => changeAnswers((answer) => varyEmptyFields(answer, turn))

/** An answer without its lists, and without their counts. */
function withoutRows(answer: unknown): unknown {
  if (!isRecord(answer)) return answer
  const fields = Object.entries(answer).filter(([name, field]) => !Array.isArray(field) && name !== 'totalCount')
  return Object.fromEntries(fields.map(([name, field]) => [name, withoutRows(field)]))
}

/** Makes these addresses answer without any rows, as in a chain that has set nothing there yet. */
export const answerWithoutRows = (addresses: RegExp) =>
  changeAnswers((answer) => (Array.isArray(answer) ? [] : withoutRows(answer)), addresses)
