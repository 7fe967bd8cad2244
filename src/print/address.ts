import { settings, useTexts } from '@/api'
import { mayOpenSocket } from '@/platform'

/** The print service's address on the given PC. A port that is given with the PC's name replaces the usual one. */
export function serviceAddress(host: string): string {
  const name = host.trim()
  const hasPort = /:\d+$/.test(name)
  return settings.printService.replace(hasPort ? /\{host\}(:\d+)?/ : '{host}', () => name)
}

/** Whether a PC or a printer can have this address: a name or numbers, with a port if need be. */
export function isAddress(host: string) {
  const [, name] = /^([\w.-]+|\[[\da-f:]+\])(?::\d{1,5})?$/i.exec(host.trim()) ?? []
  const isNumeric = !!name && /^[\d.]+$/.test(name)
  return isNumeric
    ? /^(\d{1,3}\.){3}\d{1,3}$/.test(name) && name.split('.').every((part) => Number(part) < 256)
    : !!name
}

/** Why this device can't print on that PC, as far as that is known without trying. */
export function addressFault(host: string): string | undefined {
  const t = useTexts('HomePageAPP')
  if (!isAddress(host)) return t('wrongPcAddress', '电脑IP“{0}”不正确，请前往打印设置页面修改!', host)
  if (!mayOpenSocket(serviceAddress(host))) {
    return t(
      'pcNeedsSafeAddress',
      '通过 https 打开的页面不能连接电脑上的打印服务。请用安装在设备上的应用打印，或请管理员改用 wss 地址',
    )
  }
  return undefined
}
