import { shallowRef } from 'vue'
import { call } from '@/api'
import { dateText } from '@/common'

/** Of when a service's figures are, by the clock of its server. Nobody misses it where it doesn't come. */
export function useUpdateTime(service: string) {
  const updated = shallowRef('')
  call.get<string>('retailreport', `${service}/GetUpdateDateTime`, undefined, { quiet: true }).then((time) => (updated.value = time ? dateText(time.replace('T', ' ').replace('Z', ''), 'Y-m-d H:i:s') : ''), () => {})
  return updated
}
