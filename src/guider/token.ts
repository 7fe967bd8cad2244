import type { GuideRecord } from '@/store'

/** The header in which the guide service hands out a token, as gateways write it. */
const names = ['authorization', 'miniauthorization']

export const tokenIn = (headers?: Headers) =>
  names.map((name) => headers?.get(name)).find((value) => !!value) ?? undefined

/** The record that a token carries: JSON as base64. Nothing when it holds none. */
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
