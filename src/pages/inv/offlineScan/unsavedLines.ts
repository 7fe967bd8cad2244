import { onScopeDispose } from 'vue'
import { clearCurrentCachedData, keepScans, unsavedScans, type ScanRow } from '@/bills'
import { dialogs, storage } from '@/platform'
import type { ScanRequest } from './request'
import type { Visit } from './keys'

storage.place('session', 'scanVisit')
storage.place('large', 'scanVisitLines')

const run = Date.now()
/** A long list takes a moment to write, and the next code must not wait for it. */
const pace = 1000

const whenIdle = (work: () => void) => (typeof requestIdleCallback === 'function' ? requestIdleCallback(work, { timeout: pace }) : work())

/**
 * Keeps the lines that no bill has yet. A reload brings them back by itself; where the bill wants it (`isCachingData`)
 * they are also offered on its next visit, until it has saved them.
 */
export function useUnsavedLines({ isCachingData, cachedDataKey = '' }: ScanRequest, rows: () => ScanRow[]) {
  const reloaded = storage.get('scanVisit')
  const visit: Visit = { id: reloaded && reloaded.run !== run ? reloaded.id : Date.now(), run }
  const isReload = visit.id === reloaded?.id
  let timer: ReturnType<typeof setTimeout> | undefined

  function save() {
    if (!timer) return
    clearTimeout(timer)
    timer = undefined
    if (isCachingData) keepScans(cachedDataKey, rows())
    else storage.set('scanVisitLines', { id: visit.id, rows: rows() })
  }

  // An unloaded page has no time left when it hears "pagehide".
  const leaving = ['visibilitychange', 'beforeunload']
  for (const event of leaving) window.addEventListener(event, save)
  onScopeDispose(() => {
    for (const event of leaving) window.removeEventListener(event, save)
    if (isCachingData) save()
    clearTimeout(timer)
    timer = undefined
    if (storage.get('scanVisit')?.id === visit.id) storage.remove('scanVisit', 'scanVisitLines')
  })

  function stored() {
    if (isCachingData) return unsavedScans(cachedDataKey)
    const last = storage.get('scanVisitLines')
    return isReload && last?.id === visit.id ? last.rows : undefined
  }

  return {
    /** The rows to begin with. */
    async restore(): Promise<ScanRow[]> {
      let found = stored() ?? []
      if (found.length && !isReload && !(await dialogs.confirm({ title: '提示', content: '当前单据有未保存的数据，是否带出？' }))) {
        clearCurrentCachedData(cachedDataKey)
        found = []
      }
      storage.set('scanVisit', visit)
      return found
    },
    /** The lines have changed. */
    keep: () => void (timer ??= setTimeout(() => whenIdle(save), pace)),
    save,
  }
}
