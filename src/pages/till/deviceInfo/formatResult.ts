import type { MemoryInfo } from '@/pos/counter'

/** An answer of the device, to be read or sent on. */
export function formatResult(answer?: MemoryInfo | { success: false; error?: string }) {
  if (!answer) return '无数据'
  if (!('deviceMemory' in answer)) return JSON.stringify({ 错误信息: answer.error || '未知错误' })
  const { deviceMemory: device, appMemory: app } = answer
  return [
    '设备信息',
    `设备总内存:${device.totalMemory}MB`,
    `设备可用内存:${device.availMemory}MB`,
    `系统是否处于低内存状态:${device.lowMemory}`,
    '当前APP信息',
    `应用实际使用的总内存PSS:${app.totalPss}MB`,
    `Java堆使用内存:${app.dalvikPss}MB`,
    `原生堆Native使用内存:${app.nativePss}MB`,
    `其他部分使用内存:${app.otherPss}MB`,
  ].join('\n')
}
