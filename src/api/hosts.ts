import { kept } from '@/store'
import { settings } from './settings'

const originOf = (address: string) => {
  try {
    return new URL(address, location.origin).origin
  } catch {
    return ''
  }
}

/** The index of the host that the address belongs to, compared as the browser reads both; -1 for none. */
const hostOf = (address: string, hosts: (string | undefined)[]) => {
  const origin = originOf(address)
  return hosts.findIndex((host) => !!host && originOf(host) === origin)
}

/** Tokens and passwords are only sent to hosts that can be reached safely: by https, or through the app's own server. */
export function isSafeHost(address: string | undefined) {
  if (!address) return false
  const origin = originOf(address)
  return origin.startsWith('https:') || origin === location.origin || hostOf(address, settings.relayed) >= 0
}

/** Whether the address belongs to the tenant or to a host that the settings name. */
export function isKnownHost(address: string, environment = kept.apiUrl.get()) {
  const knownHosts = [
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
  return hostOf(address, knownHosts) >= 0
}

export const mayReceiveToken = (address: string, environment = kept.apiUrl.get()) =>
  isSafeHost(address) && isKnownHost(address, environment)

/** A frame is loaded by the browser itself, not through the app's server: safe by https, or on the app's own host. */
const isSealed = (address: string) => {
  const origin = originOf(address)
  return origin.startsWith('https:') || origin === location.origin
}

/** Whether a web page may get the user's token in its address. */
export const mayHoldToken = (address: string) => isSealed(address) && isKnownHost(address)

/** The guide's token may also be sent to the online mall of the guide's shops. */
export const mayReceiveGuideToken = (address: string) =>
  mayReceiveToken(address) || (isSafeHost(address) && hostOf(address, [kept.guiderMess.get()?.mallUrl]) >= 0)

/** The address of a WebSocket. It contains the token, so it must be encrypted, except to the app's own server. */
export function socketAddress(path: string, fields: Record<string, string> = {}) {
  const address = new URL(path, location.origin)
  if (address.origin !== location.origin) address.protocol = 'https:'
  if (!mayReceiveToken(address.href)) throw new Error('WebSocket connection failed')
  for (const [name, value] of Object.entries({ access_token: kept.token.get() ?? '', ...fields }))
    address.searchParams.set(name, value)
  return address.href.replace(/^http/, 'ws')
}

/** Whether the address is on the tenant's picture host. */
export const isPictureHost = (address: string) => hostOf(address, [kept.apiUrl.get()?.pictrueIP]) >= 0

/** The host of a website that belongs neither to the app nor to the tenant, to be shown to the user. */
export function foreignHost(address: string) {
  if (originOf(address) === location.origin || mayReceiveToken(address) || isPictureHost(address)) return undefined
  return new URL(address, location.href).host
}

/** Browsers can't call a gateway made for native apps, so the app's own server passes such requests on. */
export function reachable(address: string) {
  const index = hostOf(address, settings.relayed)
  if (index < 0) return address
  const { pathname, search } = new URL(address)
  return `/relay/${index}${pathname}${search}`
}

/** Whether a partner's web app may get its token, which is part of the address and must be encrypted. */
export const isPartner = (address: string) => isSealed(address) && hostOf(address, settings.partnerHosts) >= 0
