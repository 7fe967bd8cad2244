import { reactive } from 'vue'
import { rowsOf, type SelectRow } from '@/select'
import { headerRows, type NamedRow, type RowContext, type RowName } from './headerRows'
import { types } from './recordTypes'
import { mayConsign } from './terms'

/** The fields with the number and the name of what is chosen in these rows. */
const named: Record<NamedRow, [id: string, name: string]> = {
  purchaseType: ['itemValue', 'itemName'],
  paymentTerm: ['id', 'termName'],
}

/** Whether a supplier's goods may be sold on consignment, loaded once a row first needs it. */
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

/** The rows of a header, with the names of choices for which a bill only has the number. */
export function useHeaderRows(names: RowName[], context: Omit<RowContext, 'nameOf' | 'mayConsign'>) {
  const offered = reactive<Partial<Record<NamedRow, SelectRow[]>>>({})
  for (const row of Object.keys(named) as NamedRow[]) {
    if (!names.includes(row)) continue
    // Without the list the field stays empty, and can be chosen anew.
    rowsOf({ key: '', control: String(types[row]) }).then((found) => (offered[row] = found), console.error)
  }
  return headerRows(names, {
    ...context,
    mayConsign: useConsigning(),
    nameOf(row, value) {
      const [id, name] = named[row]
      return offered[row]?.find((item) => Number(item[id]) === Number(value))?.[name] as string | undefined
    },
  })
}
