import { reactive } from 'vue'
import type { SelectRow } from '@/select'
import { dictionary, headerRows, type RowContext, type RowName } from './headerRows'

/** Of these a bill keeps only the number. */
const named = { purchaseType: 'SCM_PurchaseType', paymentTerm: 'BAS_PaymentTerm' }

/** The rows of a header, with the names that a bill doesn't know itself. */
export function useHeaderRows(names: RowName[], context: Omit<RowContext, 'nameOf'>) {
  const items = reactive<Record<string, SelectRow[]>>({})
  for (const [row, dictName] of Object.entries(named)) {
    if (!names.includes(row as RowName)) continue
    // Without them the fields stay empty, and can be chosen anew.
    dictionary(dictName).then((found) => (items[dictName] = found), console.error)
  }
  return headerRows(names, {
    ...context,
    nameOf: (dictName, value) =>
      items[dictName]?.find(({ itemValue }) => Number(itemValue) === Number(value))?.itemName as string | undefined,
  })
}
