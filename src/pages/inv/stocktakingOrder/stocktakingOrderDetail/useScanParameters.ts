import { watch } from 'vue'
import { GET_SYSTEM_PARAMS } from '@/api'
import { storage } from '@/platform'
import type { OrderHeader } from '../order'

const codes = [
  'Sys_batchmanagement', 'Sys0011', 'Sys0025', 'Sys0026', 'Sys0027', 'Sys0028', 'Sys0035', 'Sys0036', 'Sys0082', 'Sys0084', 'KC0059',
  'Sys0105', 'KC0080',
]

/** Leaves the settings of the order's organisation for the scan page, which can't ask for them in a cellar. */
export function useScanParameters(order: { header: Pick<OrderHeader, 'ouId'> }) {
  let asked: Promise<void> | undefined

  async function getSystemParamsForScan(ouId: number) {
    try {
      const found = await GET_SYSTEM_PARAMS(codes, { ouId, hasMultialed: true })
      if (ouId === order.header.ouId) storage.set('systemParamsForScan', found)
    } catch (error) {
      // Those of the last order serve: nearly all orders belong to one organisation.
      console.error(error)
    }
  }
  watch(() => order.header.ouId, (ouId) => (asked = ouId ? getSystemParamsForScan(ouId) : undefined), { immediate: true })
  return {
    /** Once there are settings, nobody waits for newer ones. */
    async ready() {
      if (!storage.get('systemParamsForScan')) await asked
      // There may be a network again.
      if (!storage.get('systemParamsForScan')) await getSystemParamsForScan(Number(order.header.ouId))
    },
  }
}

export type ScanParameters = ReturnType<typeof useScanParameters>
