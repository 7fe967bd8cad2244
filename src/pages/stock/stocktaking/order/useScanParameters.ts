import { watch } from 'vue'
import { GET_SYSTEM_PARAMS } from '@/api'
import { systemParamsForScan } from '@/bills/questions'
import type { OrderHeader } from '@/stocktaking'

/** Leaves the settings of the order's organisation for the scan page, which can't ask for them in a cellar. */
export function useScanParameters(order: { header: Pick<OrderHeader, 'ouId'> }) {
  let asked: Promise<void> | undefined

  async function getSystemParamsForScan(ouId: number) {
    try {
      const found = await GET_SYSTEM_PARAMS({ ouId, hasMultialed: true })
      if (ouId === order.header.ouId) systemParamsForScan.set(found)
    } catch (error) {
      // The settings of the last order serve: nearly all orders belong to one organisation.
      console.error(error)
    }
  }
  watch(
    () => order.header.ouId,
    (ouId) => (asked = ouId ? getSystemParamsForScan(ouId) : undefined),
    { immediate: true },
  )
  return {
    /** Once there are settings, nobody waits for newer ones. */
    async ready() {
      if (!systemParamsForScan.get()) await asked
      // There may be a network again.
      if (!systemParamsForScan.get()) await getSystemParamsForScan(Number(order.header.ouId))
    },
  }
}

export type ScanParameters = ReturnType<typeof useScanParameters>
