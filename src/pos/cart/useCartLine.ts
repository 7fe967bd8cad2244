import { computed, watch } from 'vue'
import { usePage } from '@/platform'
import { useOpenTill } from '../counter/open'
import { cart, type CartLine } from '../sale/sale'
import { sale } from '../sale/state'

/**
 * The cart line that a page is about: the one that its address names as `line`, or else the selected one. The page
 * closes when the line or its sale ends, and so do the pages above it: on a tablet the next customer's goods may
 * already be in the cart beside it.
 */
export function useCartLine(begin?: (line: CartLine) => unknown) {
  const { query, end } = usePage()
  const id = query.text('line') || sale.commodityCollectionClick
  const line = computed(() => cart().find(({ lineId }) => lineId === id))
  useOpenTill(() => (line.value ? begin?.(line.value) : end()))
  watch(line, (now) => now || end())
  return line
}
