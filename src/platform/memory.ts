import { device, plugin } from './device'

/** What the device says of its memory, in MB. */
export interface MemoryInfo {
  success: boolean
  message?: string
  errMsg?: string
  deviceMemory: { totalMemory: number; availMemory: number; lowMemory: boolean }
  appMemory: { totalPss: number; dalvikPss: number; nativePss: number; otherPss: number }
}

const shell = () => plugin<{ getMemoryInfo?(answer: (info: MemoryInfo) => void): void }>('DeviceInfoModule')
export const knowsMemory = () => device.platform === 'android' && !!shell()?.getMemoryInfo

export function readMemory() {
  const infoPlugin = shell()
  if (!infoPlugin?.getMemoryInfo) return Promise.reject(new Error('本设备不提供内存信息'))
  return new Promise<MemoryInfo>((resolve, reject) => {
    setTimeout(() => reject(new Error('设备没有回应')), 5000)
    infoPlugin.getMemoryInfo!((info) =>
      info?.success ? resolve(info) : reject(new Error(info?.message || info?.errMsg || '设备没有提供内存信息')),
    )
  })
}

/** What the device says of its memory, as a text to read or to send on. */
export const memoryText = ({ deviceMemory: all, appMemory: app }: MemoryInfo) =>
  [
    '设备信息',
    `设备总内存:${all.totalMemory}MB`,
    `设备可用内存:${all.availMemory}MB`,
    `系统是否处于低内存状态:${all.lowMemory}`,
    '当前APP信息',
    `应用实际使用的总内存PSS:${app.totalPss}MB`,
    `Java堆使用内存:${app.dalvikPss}MB`,
    `原生堆Native使用内存:${app.nativePss}MB`,
    `其他部分使用内存:${app.otherPss}MB`,
  ].join('\n')
