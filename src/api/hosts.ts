import { kept } from '@/store'
import { settings } from './settings'

const originOf = (address: string) => {
  try {
    return new URL(address, location.origin).origin
  } catch {
    return ''
  }
}

/** Which of these hosts the address belongs to, however either is written; -1 for none. */
const hostOf = (address: string, hosts: (string | undefined)[]) => {
  const origin = originOf(address)
  return hosts.findIndex((host) => !!host && originOf(host) === origin)
}

/** The user's token and password go only to hosts that are safe to reach: by https, or the server's own. */
export function isSafeHost(address: string | undefined) {
  if (!address) return false
  const origin = originOf(address)
  return origin.startsWith('https:') || origin === location.origin || hostOf(address, settings.relayed) >= 0
}

/** Whether the address belongs to the tenant or to a host that the settings name. */
export function isKnownHost(address: string, environment = kept.apiUrl.get()) {
  const known = [
    environment?.baseIP,
    environment?.loginIP,
    settings.chainGateway,
    settings.chainExtension,
    settings.cloudGateway,
    settings.h5Address,
    settings.grossMarginIp,
    settings.receiptService,
    settings.aiService,
    ...settings.trustedHosts,
  ]
  return hostOf(address, known) >= 0
}

export const mayReceiveToken = (address: string, environment = kept.apiUrl.get()) =>
  isSafeHost(address) && isKnownHost(address, environment)

/** The browser itself asks for what stands in a frame, past the relay: that is heard by nobody over https, or on the app's own host. */
const isSealed = (address: string) => {
  const origin = originOf(address)
  return origin.startsWith('https:') || origin === location.origin
}

/** Whether a web page may find the user's token in its address. */
export const mayHoldToken = (address: string) => isSealed(address) && isKnownHost(address)

/** The guide's token also goes to the online mall of her shops. */
export const mayReceiveGuide = (address: string) =>
  mayReceiveToken(address) || (isSafeHost(address) && hostOf(address, [kept.guiderMess.get()?.mallUrl]) >= 0)

/**
 * Where a socket listens. The token stands in the address, so it is for nobody's eyes: it goes out in the clear to the
 * app's own server only.
 */
export function socketAddress(path: string, fields: Record<string, string> = {}) {
  const address = new URL(path, location.origin)
  if (address.origin !== location.origin) address.protocol = 'https:'
  if (!mayReceiveToken(address.href)) throw new Error('WebSocket connection failed')
  for (const [name, value] of Object.entries({ access_token: kept.token.get() ?? '', ...fields }))
    address.searchParams.set(name, value)
  return address.href.replace(/^http/, 'ws')
}

/** Where the tenant's pictures are. */
export const isPictureHost = (address: string) => hostOf(address, [kept.apiUrl.get()?.pictrueIP]) >= 0

/** The host of a website that belongs neither to the app nor to the tenant: its reader has to know whose page it is. */
export function foreignHost(address: string) {
  if (originOf(address) === location.origin || mayReceiveToken(address) || isPictureHost(address)) return undefined
  return new URL(address, location.href).host
}

/** Browsers may not call a gateway made for native apps: the app's own server passes such requests on. */
export function reachable(address: string) {
  const index = hostOf(address, settings.relayed)
  if (index < 0) return address
  const { pathname, search } = new URL(address)
  return `/relay/${index}${pathname}${search}`
}

/** Whose web app may have one of the partners' tokens: it stands in the address, and goes nowhere in the clear. */
export const isPartner = (address: string) => isSealed(address) && hostOf(address, settings.partnerHosts) >= 0
