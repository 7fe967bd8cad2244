import { factsOfBill } from '@/bills/bill/saving/billFacts'
import { differences } from '@/changes'
import type { RecordRow } from '@/records'

type Header = Record<string, unknown>

/** The rows of a bill's header that a colleague could change without the user being told before a review. */
export function untoldRows(kind: object, rows: RecordRow<never>[]) {
  const factsOf = (header: Header) =>
    factsOfBill({ qtyKey: 'qty', ...kind } as never, { header, lines: [], totalQty: 0 } as never, (_key, text) => text)
  return (
    (
      rows as unknown as {
        field: string
        name?: unknown
        isLocked?: (header: Header) => boolean
        props?: () => Header
      }[]
    )
      .filter(({ isLocked }) => !isLocked?.({}))
      // A row that shows a choice in the user's language stores its Chinese name all the same.
      .map(({ field, name, props }) => [
        field,
        ...(typeof name === 'function' ? [field.replace(/id$/i, 'Name')] : []),
        ...[name, props?.().name].filter((text) => typeof text === 'string'),
      ])
      .filter((fields) => {
        const changed = Object.fromEntries(fields.map((field) => [field, 11]))
        return !differences(factsOf({}), factsOf(changed)).length
      })
      .map(([field]) => field)
  )
}
