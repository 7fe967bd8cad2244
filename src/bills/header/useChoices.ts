import { usePicks, type SelectRequest, type SelectRow } from '@/select'
import type { BillHeader, HeaderForm } from '../bill/kind'

/** A header field whose value is picked on the select page. */
export interface Choice {
  isLocked?: () => boolean
  request: () => SelectRequest
  /** Takes the picked record. Returns false if the header stays as it was: the record is the same, or was refused with a message. */
  take: (row: SelectRow) => void | boolean | Promise<void | boolean>
}

/** The picked fields of a header, by the key under which they ask. */
export function useChoices<H extends BillHeader, K extends string>(form: HeaderForm<H>, choices: Record<K, Choice>) {
  const isLocked = (field: K) => !form.isModifiable || !!choices[field].isLocked?.()

  const taker =
    (field: K) =>
    async ([row]: SelectRow[]) => {
      if ((await choices[field].take(row)) !== false) form.isModify = true
    }
  const fields = Object.keys(choices) as K[]
  const { pick } = usePicks(Object.fromEntries(fields.map((field) => [field, taker(field)])))
  return {
    isLocked,
    goSelect(field: K) {
      if (!isLocked(field)) return pick(choices[field].request())
    },
  }
}
