import { shallowRef, watch } from 'vue'
import { call, type ServicePrefix } from '@/api'
import { momentText } from '@/common'
import type { PagedList } from '@/components'

/**
 * When a service last updated its figures, by its own clock; requested again with the rows. When it can't be loaded, nothing
 * is shown.
 */
export function useUpdateTime(
  service: string,
  {
    rows,
    prefix = 'retailreport',
    formatTime = momentText,
  }: { rows?: Pick<PagedList<unknown>, 'loading'>; prefix?: ServicePrefix; formatTime?: typeof momentText } = {},
) {
  const updated = shallowRef('')
  const ask = () =>
    call.get<string>(prefix, `${service}/GetUpdateDateTime`, undefined, { quiet: true }).then(
      (time) => (updated.value = time ? formatTime(time.replace('T', ' ').replace('Z', '')) : ''),
      () => {},
    )
  void ask()
  watch(
    () => rows?.loading.value,
    (loading) => loading && void ask(),
  )
  return updated
}
