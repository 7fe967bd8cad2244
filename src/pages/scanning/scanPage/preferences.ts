import { reactive, watch } from 'vue'
import { isOnlineScan, showDtlQty, offlineScanType } from './kept'
import type { ScanRequest } from './request'

export type Preferences = ReturnType<typeof usePreferences>

/** The page's switches. `isReverse`, for removing pieces by scanning, begins off on every visit, the others stay. */
export function usePreferences({ isLocalDatabase, showDtlQtyIsShow }: ScanRequest) {
  const isOnline = !isLocalDatabase || !!isOnlineScan.get()
  const preferences = reactive({
    isReverse: false,
    /** The switch 在线扫描 of counts in the local database. On other pages it is always on. */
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
