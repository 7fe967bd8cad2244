import { reactive } from 'vue'
import { useBillTexts } from '@/bills/texts'
import { usePage, withLoading } from '@/platform'
import { packingEnterType } from './kept'
import { automatic, type Box, type BoxLine, type PickUpOrder } from './packing'
import { useBoxes } from './useBoxes'
import { usePickUpOrder } from './usePickUpOrder'
import { useSealing } from './useSealing'

/** The packing table: an order, and the box that is being packed for it. */
function useTable() {
  const page = usePage()
  const t = useBillTexts()
  return {
    page,
    t,
    state: reactive({
      orderInfo: undefined as PickUpOrder | undefined,
      boxInfo: undefined as Box | undefined,
      boxData: [] as BoxLine[],
      isAntiScan: false,
      enterType: packingEnterType.get() ?? automatic,
      isListOpen: false,
    }),
    loading: <T>(work: () => Promise<T>) => withLoading(t('loading', '加载中'), work),
  }
}
export type Table = ReturnType<typeof useTable>

/** Packs a pick-up order into boxes. The open box lives on this device until it is sealed. */
export function usePacking() {
  const table = useTable()
  const seals = useSealing(() => table.state.orderInfo, table.t)
  const boxes = useBoxes(table, seals)
  return { ...table, seals, boxes, order: usePickUpOrder(table, boxes, seals) }
}
export type Packing = ReturnType<typeof usePacking>
