import { reactive } from 'vue'
import { rowsOf, type SelectRow } from '@/select'
import { headerRows, type NamedRow, type RowContext, type RowName } from './headerRows'
import { types } from './recordTypes'
import { mayConsign } from './terms'

/** The fields with the number and the name of what is chosen in these rows. */
const fieldsByRow: Record<NamedRow, [id: string, name: string]> = {
  purchaseType: ['itemValue', 'itemName'],
  paymentTerm: ['id', 'termName'],
}

/** Whether a supplier's goods may be sold on consignment, loaded once a row first needs it. */
function useConsigning() {
  const mayConsignBySupplier = reactive<Record<number, boolean>>({})
  const requestedIds = new Set<number>()
  return (supplierId: number | '') => {
    if (!supplierId) return false
    if (!requestedIds.has(supplierId)) {
      requestedIds.add(supplierId)
      void mayConsign(supplierId).then((answer) => (mayConsignBySupplier[supplierId] = answer))
    }
    return !!mayConsignBySupplier[supplierId]
  }
}

/** The rows of a header, with the names of choices for which a bill only has the number. */
export function useHeaderRows(names: RowName[], context: Omit<RowContext, 'nameOf' | 'mayConsign'>) {
  const choicesByRow = reactive<Partial<Record<NamedRow, SelectRow[]>>>({})
  for (const row of Object.keys(fieldsByRow) as NamedRow[]) {
    if (!names.includes(row)) continue
    // Without the list the field stays empty, and can be chosen anew.
    rowsOf({ key: '', control: String(types[row]) }).then((found) => (choicesByRow[row] = found), console.error)
  }
  return headerRows(names, {
    ...context,
    mayConsign: useConsigning(),
    nameOf(row, value) {
      const [id, name] = fieldsByRow[row]
      return choicesByRow[row]?.find((item) => Number(item[id]) === Number(value))?.[name] as string | undefined
    },
  })
}
