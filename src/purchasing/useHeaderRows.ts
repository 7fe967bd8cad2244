import { reactive } from 'vue'
import type { SelectRow } from '@/select'
import { dictionary, headerRows, type RowContext, type RowName } from './headerRows'
import { mayConsign } from './terms'

/** The dictionaries of values of which a bill keeps only the number. */
const named = { purchaseType: 'SCM_PurchaseType', paymentTerm: 'BAS_PaymentTerm' }

/** Tells whose goods may be sold on consignment: each supplier is asked about once, when a row first wants to know. */
function useConsigning() {
  const known = reactive<Record<number, boolean>>({})
  const asked = new Set<number>()
  return (supplierId: number | '') => {
    if (!supplierId) return false
    if (!asked.has(supplierId)) {
      asked.add(supplierId)
      void mayConsign(supplierId).then((answer) => (known[supplierId] = answer))
    }
    return !!known[supplierId]
  }
}

/** The rows of a header, with the names that a bill doesn't know itself. */
export function useHeaderRows(names: RowName[], context: Omit<RowContext, 'nameOf' | 'mayConsign'>) {
  const items = reactive<Record<string, SelectRow[]>>({})
  for (const [row, dictName] of Object.entries(named)) {
    if (!names.includes(row as RowName)) continue
    // Without the dictionary the fields stay empty, and can be chosen anew.
    dictionary(dictName).then((found) => (items[dictName] = found), console.error)
  }
  return headerRows(names, {
    ...context,
    mayConsign: useConsigning(),
    nameOf: (dictName, value) =>
      items[dictName]?.find(({ itemValue }) => Number(itemValue) === Number(value))?.itemName as string | undefined,
  })
}
