import type { GuideRecord } from '@/store'

/** The header in which the guide service sends a new token, in the spelling of gateways. */
const names = ['authorization', 'miniauthorization']

export const tokenIn = (headers?: Headers) =>
  names.map((name) => headers?.get(name)).find((value) => !!value) ?? undefined

/** The record in a token: JSON as base64. Undefined when there is none. */
export function recordIn(token: string | undefined): GuideRecord | undefined {
  try {
    const bytes = Uint8Array.from(atob((token ?? '').replace(/[^A-Za-z0-9+/]/g, '')), (character) =>
      character.charCodeAt(0),
    )
    const record = JSON.parse(new TextDecoder().decode(bytes)) as GuideRecord | null
    return record && typeof record === 'object' ? record : undefined
  } catch {
    return undefined
  }
}
