import { shallowRef } from 'vue'
import { call, type ServicePrefix } from '@/api'
import { momentText } from '@/common'

/** Of when a service's figures are, by the clock of its server. Nobody misses it where it doesn't come. */
export function useUpdateTime(service: string, prefix: ServicePrefix = 'retailreport', written = momentText) {
  const updated = shallowRef('')
  call.get<string>(prefix, `${service}/GetUpdateDateTime`, undefined, { quiet: true }).then(
    (time) => (updated.value = time ? written(time.replace('T', ' ').replace('Z', '')) : ''),
    () => {},
  )
  return updated
}
