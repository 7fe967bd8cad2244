import { ref, watch } from 'vue'
import type { Bill } from '@/bills/bill'
import type { BillLine, ProductGroup } from '@/bills/lines'
import { isSame, useTyped } from '@/changes'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'

interface Editing {
  product: ProductGroup
  /** Copies, because typed values count only once they are confirmed. */
  lines: BillLine[]
  /** The lines as saved when the editor was opened. */
  before: string
}

/** Edits the prices of one product's lines. */
export function useEditor(bill: Bill<SaleHeader>) {
  const editing = ref<Editing>()
  const asSaved = ({ productCode }: ProductGroup) =>
    JSON.stringify(
      bill.lines
        .filter((line) => line.productCode === productCode)
        .map(({ id, originQty, loaded }: SaleLine) => [id, originQty, loaded]),
    )
  const typed = useTyped({
    about: 'address',
    held: () =>
      editing.value && !isSame(editing.value.lines, editing.value.product.skuList) ? editing.value : undefined,
    t: bill.t,
    part: 'editor ',
    question: false,
  })
  // Lines that a colleague has changed are shown as they are now, before anybody writes over them.
  const isCurrent = ({ product, before }: Editing) => asSaved(product) === before
  watch(
    () => bill.version,
    async () => {
      const now = editing.value ?? ((await typed.resume()) as Editing | undefined)
      editing.value = now && isCurrent(now) ? now : undefined
    },
  )
  return {
    editing,
    async edit(product: ProductGroup) {
      const skuList = await bill.linesOf(product)
      const lines = skuList.map((line) => ({ ...line }))
      editing.value = { product: { ...product, skuList }, lines, before: asSaved(product) }
    },
  }
}
