import { storage } from '@/platform'
import { settings } from './settings'

const originOf = (address: string) => {
  try {
    return new URL(address, location.origin).origin
  } catch {
    return ''
  }
}

/** The user's token and password go only to hosts that are safe to reach: by https, or the server's own. */
export function isSafeHost(address: string | undefined) {
  if (!address) return false
  const origin = originOf(address)
  return origin.startsWith('https:') || origin === location.origin || settings.relayed.includes(origin)
}

/** Whether the address belongs to the tenant or to a host that the settings name. */
export function mayReceiveToken(address: string, environment = storage.get('apiUrl')) {
  const known = [environment?.baseIP, environment?.loginIP, settings.chainGateway, settings.cloudGateway, settings.h5Address, ...settings.trustedHosts]
  const origin = originOf(address)
  return isSafeHost(address) && known.some((host) => !!host && originOf(host) === origin)
}

/** Browsers may not call a gateway made for native apps: the app's own server passes such requests on. */
export function reachable(address: string) {
  const origin = originOf(address)
  const index = settings.relayed.indexOf(origin)
  return index < 0 ? address : `/relay/${index}${address.slice(address.indexOf(origin) + origin.length)}`
}
