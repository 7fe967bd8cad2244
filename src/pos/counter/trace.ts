import { reactive } from 'vue'
import { call } from '@/api'
import { dateText, deviceTime } from '@/common'
import { kept } from '@/store'
import { till } from '../sale/sale'

interface Step {
  name: string
  time: string
  detail: string
  msg?: string
}

export interface Trace {
  id: string
  tag: string
  detail: string
  startTime: string
  endTime: string
  status: string
  duration: number
  steps: Step[]
}

const limit = 100
const traces = reactive<Trace[]>([])
const asText = (detail: unknown) => (typeof detail === 'string' ? detail : JSON.stringify(detail))
// On a slow device the browser's own date formatting takes longer than a scan.
const dateTime = () => dateText(deviceTime(), 'Y/n/j H:i:s')
const timeOfDay = () => dateText(deviceTime(), 'H:i:s')
const findTrace = (id: string) => traces.find((trace) => trace.id === id)

function close(trace: Trace, status: string) {
  trace.status = status
  trace.endTime = dateTime()
  trace.duration = Date.now() - Math.floor(parseInt(trace.id.slice(0, -6), 36) / 1000) * 1000
}

function post(trace: Trace) {
  const { ouId, shopId } = till()
  const { status, duration, endTime } = trace
  const body = {
    groupId: kept.USER_INFO.get()?.groupId,
    ouId,
    shopId,
    errorContext: trace.steps.find((step) => step.name.includes('[错误]'))?.detail ?? '',
    requestData: JSON.stringify(trace),
    responseData: JSON.stringify({ status, duration, endTime }),
    requestUrl: `logTracker-${trace.tag || trace.id}`,
  }
  call
    .post('logPort', 'RetailLog/AddPosError', body, { quiet: true })
    .catch((error) => console.warn('trace not posted', error))
}

/**
 * Traces of processes with several steps. One with an error is sent to the back end at once. The latest 100 are kept
 * until the app ends.
 */
export const logger = {
  begin(tag: string, detail: unknown = {}) {
    const id = Date.now().toString(36) + Math.random().toString(36).slice(2, 8).padEnd(6, '0')
    traces.unshift({
      id,
      tag,
      detail: asText(detail),
      startTime: dateTime(),
      endTime: '',
      status: 'running',
      duration: 0,
      steps: [{ name: `[开始] ${tag}`, time: timeOfDay(), detail: '' }],
    })
    traces.splice(limit)
    return id
  },
  step(id: string, name: string, detail: unknown = '') {
    findTrace(id)?.steps.push({ name, time: timeOfDay(), detail: asText(detail) })
  },
  end(id: string, status = 'completed') {
    const trace = findTrace(id)
    if (!trace) return
    close(trace, status)
    trace.steps.push({ name: `[结束] ${status}`, time: timeOfDay(), detail: '' })
  },
  error(id: string, message: unknown, detail: unknown = '') {
    const trace = findTrace(id)
    if (!trace) return
    trace.steps.push({ name: '[错误]', time: timeOfDay(), msg: asText(message), detail: asText(detail) })
    close(trace, 'error')
    post(trace)
  },
  getLogs: () => traces,
  delete(id: string) {
    const at = traces.findIndex((trace) => trace.id === id)
    if (at >= 0) traces.splice(at, 1)
  },
  clear: () => void traces.splice(0),
}
