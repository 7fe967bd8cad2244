import { watch } from 'vue'
import { GET_SYSTEM_PARAMS } from '@/api'
import { scanParametersOuId, systemParamsForScan } from '@/bills/questions'
import { shortPatience } from '@/localdb'
import type { OrderHeader } from '@/stocktaking'

/** Leaves the settings of the order's organisation for the scan page, which can't ask for them in a cellar. */
export function useScanParameters(order: { header: Pick<OrderHeader, 'ouId'> }) {
  let lastRequest: Promise<void> | undefined

  async function getSystemParamsForScan(ouId: number) {
    try {
      const parameters = await GET_SYSTEM_PARAMS({ ouId, hasMultialed: true })
      if (ouId !== order.header.ouId) return
      systemParamsForScan.set(parameters)
      scanParametersOuId.set(Number(ouId))
    } catch (error) {
      // The settings of the last order serve: nearly all orders belong to one organisation.
      console.error(error)
    }
  }
  watch(
    () => order.header.ouId,
    (ouId) => (lastRequest = ouId ? getSystemParamsForScan(ouId) : undefined),
    { immediate: true },
  )
  return {
    /** Waits for the settings, unless those of the order's organisation are stored already. */
    async ready() {
      const ouId = scanParametersOuId.get()
      const isOthers = !!ouId && ouId !== Number(order.header.ouId)
      if (!systemParamsForScan.get()) await lastRequest
      // If the back end doesn't answer, the settings of the last order are used here, too.
      else if (isOthers) await Promise.race([lastRequest, new Promise((resolve) => setTimeout(resolve, shortPatience))])
      // There may be a network again.
      if (!systemParamsForScan.get()) await getSystemParamsForScan(Number(order.header.ouId))
    },
  }
}

export type ScanParameters = ReturnType<typeof useScanParameters>
