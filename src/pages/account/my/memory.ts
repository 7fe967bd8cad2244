import type { Translate } from '@/api'
import { device, dialogs, plugin, toast } from '@/platform'

interface MemoryInfo {
  success: boolean
  message?: string
  errMsg?: string
  deviceMemory: { totalMemory: number; availMemory: number; lowMemory: boolean }
  appMemory: { totalPss: number; dalvikPss: number; nativePss: number; otherPss: number }
}
const shell = () => plugin<{ getMemoryInfo?(answer: (info: MemoryInfo) => void): void }>('DeviceInfoModule')

export const knowsMemory = () => device.platform === 'android' && !!shell()?.getMemoryInfo

/** Says how much memory the app takes, and of how much. */
export function getMemoryInfo(t: Translate) {
  shell()!.getMemoryInfo!(({ success, message, errMsg, deviceMemory, appMemory }) => {
    if (!success) return void dialogs.alert(message || errMsg || '设备没有提供内存信息')
    toast(t('MemoryUsagePrompt', '应用当前占用内存为{}MB').replace('{}', String(appMemory.totalPss)))
    const receiveLog = [
      '设备信息',
      `设备总内存:${deviceMemory.totalMemory}MB`,
      `设备可用内存:${deviceMemory.availMemory}MB`,
      `系统是否处于低内存状态:${deviceMemory.lowMemory}`,
      '当前APP信息',
      `应用实际使用的总内存PSS:${appMemory.totalPss}MB`,
      `Java堆使用内存:${appMemory.dalvikPss}MB`,
      `原生堆Native使用内存:${appMemory.nativePss}MB`,
      `其他部分使用内存:${appMemory.otherPss}MB`,
    ].join('\n')
    console.warn(receiveLog)
    void dialogs.alert({ title: t('memoryUse', '内存使用'), content: receiveLog })
  })
}
