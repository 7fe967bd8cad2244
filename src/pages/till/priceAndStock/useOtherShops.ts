import { shallowRef } from 'vue'
import { GET_SYSTEM_PARAM } from '@/api'
import { functionsOf, loadModuleTree } from '@/components/moduleTree'
import { pageAddress, routeOfModule, usePage } from '@/platform'
import { useScope } from '@/store'

const report = 'availableInventoryReport'
const neighbours = 1

/** Leads to the stock of other shops. That is a report, for users who have it in their menus. */
export function useOtherShops() {
  const { stack } = usePage()
  const { isStore, ouId, shop } = useScope()
  const seesOthers = shallowRef(false)

  async function begin() {
    const tree = await loadModuleTree()
    if (!tree.flatMap(functionsOf).some(({ moduleCode }) => moduleCode === report)) return
    // Shops see each other's stock where the chain allows it.
    seesOthers.value =
      !isStore || ['1', '3'].includes((await GET_SYSTEM_PARAM({ ouId, shopId: shop?.id })).SD0008 ?? '')
  }
  // Prices are shown even if this fails.
  begin().catch(console.error)

  return {
    seesOthers,
    openOthers: (barcode: string) =>
      stack.open(pageAddress(routeOfModule(report)!, { scope: neighbours, code: barcode })),
  }
}
