import { reactive, watch } from 'vue'
import { isOnlineScan, showDtlQty, offlineScanType } from './kept'
import type { ScanRequest } from './request'

export type Preferences = ReturnType<typeof usePreferences>

/** The page's switches. Scanning back begins off on every visit, the others stay as they were left. */
export function usePreferences({ isLocalDatabase, showDtlQtyIsShow }: ScanRequest) {
  const isOnline = !isLocalDatabase || !!isOnlineScan.get()
  const preferences = reactive({
    isReverse: false,
    /** A server can be asked. */
    isOnline,
    showDtlQty: !!showDtlQtyIsShow && isOnline && !!showDtlQty.get(),
    offlineScanType: offlineScanType.get() ?? 1,
  })
  watch(
    () => preferences.offlineScanType,
    (now) => offlineScanType.set(now),
  )
  if (isLocalDatabase)
    watch(
      () => preferences.isOnline,
      (now) => isOnlineScan.set(now),
    )
  if (showDtlQtyIsShow)
    watch(
      () => preferences.showDtlQty,
      (now) => showDtlQty.set(now),
    )
  return preferences
}
