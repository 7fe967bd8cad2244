import { reactive, ref } from 'vue'
import { deviceTime } from '@/common'
import { readMemory, type MemoryInfo } from '@/platform/memory'

export interface MemoryRecord {
  id: string
  /** True for a reading that a user asked for; the others are taken while a large page is open. */
  isManual: boolean
  startTime: string
  endTime?: string
  success: boolean
  result?: MemoryInfo
  error?: string
}

const limit = 50
const records = reactive<MemoryRecord[]>([])
const enabled = ref(false)

/** Memory readings, newest first. Off when the app starts, and lost when it ends. */
export const deviceInfoLogger = {
  async invoke(isManual = false) {
    if (!enabled.value) return { success: true, result: undefined, message: '日志记录已禁用' }
    const record: MemoryRecord = {
      id: Date.now() + Math.random().toString(36).slice(2, 7).padEnd(5, '0'),
      isManual,
      startTime: deviceTime().toISOString(),
      success: false,
    }
    try {
      record.result = await readMemory()
      record.success = true
    } catch (error) {
      record.error = (error as Error).message
    }
    record.endTime = deviceTime().toISOString()
    records.unshift(record)
    records.splice(limit)
    return record
  },
  getRecords: () => records,
  clearRecords: () => void records.splice(0),
  enableLogging: () => void (enabled.value = true),
  disableLogging: () => void (enabled.value = false),
  isLoggingEnabled: () => enabled.value,
}

let sampling: ReturnType<typeof setInterval> | undefined
/** Ten readings, two seconds apart: for a page that shows many pictures. */
export function sampleMemory() {
  clearInterval(sampling)
  let left = 10
  sampling = setInterval(() => {
    if (!--left) clearInterval(sampling)
    void deviceInfoLogger.invoke()
  }, 2000)
}
