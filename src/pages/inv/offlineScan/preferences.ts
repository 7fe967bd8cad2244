import { reactive, watch } from 'vue'
import { storage } from '@/platform'
import type { ScanRequest } from './request'

export type Preferences = ReturnType<typeof usePreferences>

/** The page's switches. Scanning back begins off on every visit, the others stay as they were left. */
export function usePreferences({ isLocalDatabase, showDtlQtyIsShow }: ScanRequest) {
  const isOnline = !isLocalDatabase || !!storage.get('isOnlineScan')
  const preferences = reactive({
    isReverse: false,
    /** A server can be asked. */
    isOnline,
    showDtlQty: !!showDtlQtyIsShow && isOnline && !!storage.get('showDtlQty'),
    offlineScanType: storage.get('offlineScanType') ?? 1,
  })
  watch(() => preferences.offlineScanType, (now) => storage.set('offlineScanType', now))
  if (isLocalDatabase) watch(() => preferences.isOnline, (now) => storage.set('isOnlineScan', now))
  if (showDtlQtyIsShow) watch(() => preferences.showDtlQty, (now) => storage.set('showDtlQty', now))
  return preferences
}
