import type { RefusedCode } from './keys'

/**
 * Lists each refused code once, with the last reason. Nobody knows whether it was the same piece each time, or several
 * pieces of an article.
 */
export function refusedCodes(refused: readonly RefusedCode[]) {
  const codes = new Map<string, RefusedCode & { times: number }>()
  for (const entry of refused) {
    const { times = 0, goods } = codes.get(entry.code) ?? {}
    codes.set(entry.code, { ...entry, goods: entry.goods ?? goods, times: times + 1 })
  }
  return [...codes.values()]
}
