import { patch } from '@/common'
import type { RecordForm, RecordRow } from '@/records'
import type { Text } from '@/api'
import type { Bill, BillHeader, HeaderForm } from '../bill/kind'
import ChoiceCell from './ChoiceCell.vue'

/** The copy of a header on its own page, in the form that `useChoices` and similar functions expect. */
export const headerFormOf = <H extends BillHeader>(form: RecordForm<H>): HeaderForm<H> => ({
  get header() {
    return form.record
  },
  get isModifiable() {
    return form.isEditable
  },
  get isModify() {
    return form.isChanged
  },
  set isModify(isModify) {
    form.isChanged = isModify
  },
})

/** The rows of fields that are picked by the bill's own rules: field, label, and the field that names what was picked. */
export const choiceRows = <H extends BillHeader, K extends string>(
  choices: () => { isLocked: (field: K) => boolean; goSelect: (field: K) => unknown },
  rows: [field: K, label: Text, name: string][],
) =>
  rows.map(([field, label, name]): RecordRow<H> => ({
    kind: 'own',
    label,
    field: `choice.${field}`,
    view: ChoiceCell,
    props: () => ({ choices: choices(), field, name }),
  }))

/** Takes what was changed on the confirmed copy into its bill, which may belong to another organisation now. */
export function takeHeader<H extends BillHeader>(bill: Bill<H>, edited: Partial<H>) {
  patch(bill.header, edited)
  bill.isModify = true
  void bill.getSystemParams()
}
